import { BehaviorSubject, type Observable } from 'rxjs';

import { holdUnsavedInput } from '@/platform/unsaved-input';
import { UiZone } from '@/platform/ui-zone';
import { type CorePopoverHandle, CorePopovers } from '@/services/dialogs/popovers';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreLogger } from '@/services/util/logger';
import type { AttemptAnswers } from './attempt-answers';

/** Not every kind of question tells the form of its changes, so answers are looked at from time to time as well. */
const CHECK_CHANGES_INTERVAL = 5000;
/** After the last key. */
const KEEP_AFTER = 250;

/**
 * Saves answers while somebody thinks: on the device as soon as they are given, and on the site `autosaveperiod` seconds
 * later. Tells when that fails, and goes on trying.
 */
export class AddonModQuizAutoSave {
  private readonly logger = CoreLogger.getInstance('AddonModQuizAutoSave');
  private readonly error = new BehaviorSubject(false);
  private answers?: AttemptAnswers;
  private canSave = () => true;
  /** In seconds: with 0 the site gets the answers when the page is left. */
  private period = 0;
  private checkChangesInterval?: ReturnType<typeof setInterval>;
  private keepTimeout?: ReturnType<typeof setTimeout>;
  private autoSaveTimeout?: ReturnType<typeof setTimeout>;
  private releaseInput?: () => void;
  private popover?: CorePopoverHandle;
  private popoverShown = false;

  constructor(private readonly getButton: () => HTMLElement | null) {}

  /** True while the last save has failed. */
  onError(): Observable<boolean> {
    return this.error;
  }

  /** Looks after the answers of a page. `canSave` tells whether saving on the site still makes sense. */
  startCheckChangesProcess(answers: AttemptAnswers, period: number, canSave: () => boolean): void {
    this.stopCheckChangesProcess();
    this.answers = answers;
    this.canSave = canSave;
    this.period = period;
    UiZone.zone.runOutsideAngular(() => {
      this.checkChangesInterval = setInterval(() => void this.check(), CHECK_CHANGES_INTERVAL);
    });
  }

  /** Somebody writes, or has chosen something and is done with it. */
  noteInput(isDone: boolean): void {
    if (this.answers) {
      this.releaseInput ??= holdUnsavedInput();
      clearTimeout(this.keepTimeout);
      this.keepTimeout = setTimeout(() => void this.check(), isDone ? 0 : KEEP_AFTER);
    }
  }

  stopCheckChangesProcess(): void {
    clearInterval(this.checkChangesInterval);
    clearTimeout(this.keepTimeout);
    this.answers = undefined;
    this.release();
  }

  cancelAutoSave(): void {
    clearTimeout(this.autoSaveTimeout);
    this.autoSaveTimeout = undefined;
  }

  /** Keeps on the device what was changed, now. */
  async check(): Promise<void> {
    const { answers } = this;
    if (!answers?.notice()) {
      this.release();
      return;
    }
    this.setAutoSaveTimer();
    try {
      await answers.keep();
      this.release();
    } catch (error) {
      this.logger.warn('Answers could not be kept on this device.', error);
    }
  }

  /** Explains the failure beside what was tapped, or beside the button that tells of it. */
  async showAutoSaveError(event?: Event): Promise<void> {
    const button = this.getButton();
    if (this.popoverShown || !(event || button)) {
      return;
    }
    this.popoverShown = true;
    try {
      const { AddonModQuizConnectionErrorComponent: component } =
        await import('./connection-error');
      const anchor = event ?? ({ target: button } as unknown as Event);
      this.popover = await CorePopovers.openWithoutResult({ component, event: anchor });
    } finally {
      this.popoverShown = false;
    }
  }

  hideAutoSaveError(): void {
    this.error.next(false);
    void this.popover?.dismiss();
    this.popover = undefined;
  }

  private setAutoSaveTimer(): void {
    if (this.period && !this.autoSaveTimeout && this.canSave()) {
      this.autoSaveTimeout = setTimeout(() => void this.save(), this.period * 1000);
    }
  }

  private async save(): Promise<void> {
    const { answers } = this;
    this.cancelAutoSave();
    if (!answers) {
      return;
    }
    const isSaved = await this.send(answers);
    if (answers !== this.answers) {
      return;
    }
    if (isSaved) {
      this.hideAutoSaveError();
      return;
    }
    if (!this.error.value) {
      this.error.next(true);
      this.tellError();
    }
    this.setAutoSaveTimer();
  }

  private tellError(): void {
    if (document.activeElement?.matches('input, textarea, [contenteditable]')) {
      // A popover would take away the next words.
      const message = 'addon.mod_quiz.connectionerrorinfo';
      void CoreToasts.show({ message, translateMessage: true });
    } else {
      // The button appears first.
      setTimeout(() => void this.showAutoSaveError());
    }
  }

  /** Answers whether the site has them now. */
  private async send(answers: AttemptAnswers, isLastTry = false): Promise<boolean> {
    const { timesKept } = answers;
    try {
      const { state } = await answers.send({});
      // Somebody who writes on isn't to blame the connection.
      const wasOvertaken = state === 'stored' && answers.timesKept !== timesKept;

      return state === 'sent' || (wasOvertaken && !isLastTry && this.send(answers, true));
    } catch (error) {
      this.logger.warn('Error auto-saving data.', error);
      return false;
    }
  }

  private release(): void {
    this.releaseInput?.();
    this.releaseInput = undefined;
  }
}
