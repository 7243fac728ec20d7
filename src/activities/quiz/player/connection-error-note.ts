import { type CorePopoverHandle, CorePopovers } from '@/services/dialogs/popovers';
import { CoreToasts } from '@/services/dialogs/toasts';

/** Tells people once that the site can't be reached, and again when they tap the button that stays while it is so. */
export class ConnectionErrorNote {
  private popover?: CorePopoverHandle;
  private isOpening = false;

  constructor(private readonly getButton: () => HTMLElement | null) {}

  follow(hasError: boolean): void {
    if (!hasError) {
      void this.popover?.dismiss();
      this.popover = undefined;
    } else if (document.activeElement?.matches('input, textarea, [contenteditable]')) {
      // A popover would take away the next words.
      const message = 'addon.mod_quiz.connectionerrorinfo';
      void CoreToasts.show({ message, translateMessage: true });
    } else {
      // The button appears first.
      setTimeout(() => void this.show());
    }
  }

  /** Opens beside what was tapped, or beside the button. */
  async show(event?: Event): Promise<void> {
    const button = this.getButton();
    if (this.isOpening || !(event || button)) {
      return;
    }
    this.isOpening = true;
    try {
      const { AddonModQuizConnectionErrorComponent: component } =
        await import('./connection-error');
      const anchor = event ?? ({ target: button } as unknown as Event);
      this.popover = await CorePopovers.openWithoutResult({ component, event: anchor });
    } finally {
      this.isOpening = false;
    }
  }
}
