import { CorePlatform } from '@/platform/platform';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';

/** The web view of iOS doesn't always draw what is added to an element without a box of its own, until that changes. */
export class RedrawOnIOS {
  private readonly redrawSoon = CoreUtils.throttle(() => this.redraw(), 20);
  private observer?: MutationObserver;

  constructor(private readonly element: HTMLElement) {}

  start(): void {
    if (CorePlatform.isIOS()) {
      this.observer = new MutationObserver(
        (changes) => changes.some(({ addedNodes }) => addedNodes.length) && this.redrawSoon(),
      );
      this.observer.observe(this.element, { childList: true });
    }
  }

  stop(): void {
    this.observer?.disconnect();
    this.observer = undefined;
  }

  private async redraw(): Promise<void> {
    await CoreWait.nextTick();
    if (this.observer) {
      this.element.style.display = 'inline';
      await CoreWait.nextTick();
      this.element.style.removeProperty('display');
    }
  }
}
