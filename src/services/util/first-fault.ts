import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreWait } from './wait';

const ERROR = '.core-input-error';
const FIELDS =
  'ion-input, ion-textarea, ion-select, ion-radio-group, ion-checkbox, ion-toggle, [contenteditable], ' +
  'input:not([type=hidden]), textarea, select';
/** Of what is chosen elsewhere, such as files. */
const BUTTONS = 'ion-button, button';

/**
 * Brings the first field that is missing or wrong into view, and gives it the focus. Answers whether a field says so.
 */
export async function showFirstFault(container: Element): Promise<boolean> {
  // Fields say what is wrong as soon as they are drawn again.
  await CoreWait.nextTick();
  const error = container.querySelector<HTMLElement>(ERROR);
  if (!error) {
    return false;
  }
  const { field, place = error } = findField(error, container) ?? {};
  await showField(field, place);

  return true;
}

/** Brings a field into view with what stands around it, such as its question, and gives it the focus. */
export async function showField(field: HTMLElement | undefined, place: Element): Promise<void> {
  if (field) {
    await CoreDomUtils.focusElement(field);
  }
  const isLarge = place.clientHeight > window.innerHeight / 2;
  place.scrollIntoView({ block: isLarge ? 'start' : 'center' });
  if (isLarge) {
    field?.scrollIntoView({ block: 'nearest' });
  }
}

/** An error stands behind its field. What holds both has the label, too, unless it holds the whole form. */
function findField(
  error: Element,
  container: Element,
): { field: HTMLElement; place: HTMLElement } | undefined {
  for (let inner = error; inner !== container; inner = inner.parentElement!) {
    for (let other = inner.previousElementSibling; other; other = other.previousElementSibling) {
      const field = findIn(other, FIELDS) ?? findIn(other, BUTTONS);
      if (field) {
        const around = inner.parentElement!;
        return { field, place: around === container || around.matches('form') ? field : around };
      }
    }
  }

  return undefined;
}

const findIn = (element: Element, selector: string) =>
  element.matches(selector)
    ? (element as HTMLElement)
    : (element.querySelector<HTMLElement>(selector) ?? undefined);
