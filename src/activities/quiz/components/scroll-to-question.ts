import { untilModalsAreGone } from '@/services/navigation/focus-place';
import { CoreDom } from '@/services/util/dom';
import { CoreElementRegistry } from '@/services/util/element-registry';
import { CoreWait } from '@/services/util/wait';

/** Scrolls a page to one of its questions, once those before it have their height. Whoever answers by then stays there. */
export async function scrollToQuestion(page: HTMLElement, slot: number): Promise<void> {
  let isAnswering = false;
  // No keys: those who press Tab meanwhile still want to get there.
  for (const event of ['pointerdown', 'click', 'input']) {
    page.addEventListener(event, () => (isAnswering = true), { once: true });
  }
  await CoreWait.nextTick();
  await CoreElementRegistry.waitDirectivesReady(page, 'core-question');
  await CoreWait.nextTick();
  await CoreElementRegistry.waitDirectivesReady(page, 'core-question core-format-text');
  if (!isAnswering) {
    CoreDom.scrollToElement(page, `#addon-mod_quiz-question-${slot}`);
    await untilModalsAreGone();
  }
  if (!isAnswering) {
    focusHeading(page, `#addon-mod_quiz-question-${slot}`);
  }
}

/** Has the keyboard and screen readers go on there: what was tapped may have gone. */
export function focusHeading(page: HTMLElement, place = ''): void {
  page.querySelector<HTMLElement>(`${place} h2[tabindex]`)?.focus({ preventScroll: true });
}
