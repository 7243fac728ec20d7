import { holdUnsavedInput } from '@/platform/unsaved-input';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';

/**
 * Knows whether somebody has changed a form since it was filled or saved. `read` gives what is in the form now, as plain
 * data; nothing while there is no form.
 */
export class CoreInputState<Input = unknown> {
  private saved?: string;
  private release?: () => void;

  constructor(private readonly read: () => Input | undefined) {}

  get isChanged(): boolean {
    const input = this.read();

    return input !== undefined && this.saved !== undefined && JSON.stringify(input) !== this.saved;
  }

  /** What to fill the form with: what is saved, or what somebody has made of it meanwhile. */
  fillWith(saved: Input): Input {
    const input = this.isChanged ? this.read()! : saved;
    this.saved = JSON.stringify(saved);

    return input;
  }

  /** What is in the form now is safe. */
  noteSaved(): void {
    this.saved = JSON.stringify(this.read());
    this.follow();
  }

  /** For `canLeave` of a page: asks where changes would be lost. Fails when the person stays. */
  async canLeave(): Promise<boolean> {
    if (this.isChanged) {
      await CoreDomUtils.showLeaveConfirm();
    }

    return true;
  }

  /** For each change: while there are changes, the browser asks before it closes the window, and the app isn't updated. */
  follow(): void {
    if (this.isChanged) {
      this.release ??= holdUnsavedInput();
    } else {
      this.end();
    }
  }

  /** For `ngOnDestroy`. */
  end(): void {
    this.release?.();
    this.release = undefined;
  }
}
