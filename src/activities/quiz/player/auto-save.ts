import { signal } from '@angular/core';
import { merge, type Subscription } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { UiZone } from '@/platform/ui-zone';
import { holdUnsavedInput } from '@/platform/unsaved-input';
import { CoreDb } from '@/services/db/db';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import type { AttemptAnswers } from './attempt-answers';

/** Not every kind of question tells the form of its changes, so answers are looked at from time to time as well. */
const CHECK_CHANGES_INTERVAL = 5000;
/** After the last key. */
const KEEP_AFTER = 250;

export interface AutoSaveOptions {
  /** How many seconds after a change the site gets it; with 0 it does when the page is left. */
  period: number;
  /** Whether the site gets what it lacks as soon as it can: when the page is hidden, and when the connection is back. */
  isEager: boolean;
  /** Whether saving on the site still makes sense. */
  canSave: () => boolean;
  /** The site doesn't want the answers. */
  onRefused: (error: unknown) => void;
}

/**
 * Saves answers while somebody thinks: on the device as soon as they are given, and on the site a little later. Tells when
 * the site can't be reached, and goes on trying.
 */
export class AddonModQuizAutoSave {
  private readonly error = signal(false);
  /** Whether the site lacks the latest answers, since it can't be reached. */
  readonly hasError = this.error.asReadonly();
  /** Why the site refuses the answers, until it takes some. */
  readonly refusal = signal('');

  private readonly logger = CoreLogger.getInstance('AddonModQuizAutoSave');
  private answers?: AttemptAnswers;
  private checkChangesInterval?: ReturnType<typeof setInterval>;
  private keepTimeout?: ReturnType<typeof setTimeout>;
  private autoSaveTimeout?: ReturnType<typeof setTimeout>;
  private occasions?: Subscription;
  private releaseInput?: () => void;

  constructor(private readonly options: AutoSaveOptions) {}

  /** Looks after the answers of a page. */
  startCheckChangesProcess(answers: AttemptAnswers): void {
    this.stopCheckChangesProcess();
    this.answers = answers;
    UiZone.runOutside(() => {
      this.checkChangesInterval = setInterval(() => void this.check(), CHECK_CHANGES_INTERVAL);
    });
    // A locked phone runs no timers, and may never wake up again.
    const occasions = merge(CorePlatform.pause, CoreNetwork.onChange());
    this.occasions = occasions.subscribe(() => void this.saveNow());
    this.occasions.add(CoreDb.leaving.subscribe(() => void this.check()));
  }

  stopCheckChangesProcess(): void {
    clearInterval(this.checkChangesInterval);
    clearTimeout(this.keepTimeout);
    this.occasions?.unsubscribe();
    this.answers = undefined;
    this.release();
  }

  /** Somebody writes, or has chosen something and is done with it. */
  noteInput(isDone: boolean): void {
    if (this.answers) {
      this.releaseInput ??= holdUnsavedInput();
      clearTimeout(this.keepTimeout);
      this.keepTimeout = setTimeout(() => void this.check(), isDone ? 0 : KEEP_AFTER);
    }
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

  /** Sends what the site lacks, without waiting any longer. */
  async saveNow(): Promise<void> {
    await this.check();
    if (this.options.isEager && CoreNetwork.isOnline()) {
      await this.save();
    }
  }

  cancelAutoSave(): void {
    clearTimeout(this.autoSaveTimeout);
    this.autoSaveTimeout = undefined;
  }

  hideAutoSaveError(): void {
    this.error.set(false);
    this.refusal.set('');
  }

  private setAutoSaveTimer(): void {
    const { period, canSave } = this.options;
    if (period && !this.autoSaveTimeout && canSave()) {
      this.autoSaveTimeout = setTimeout(() => void this.save(), period * 1000);
    }
  }

  private async save(): Promise<void> {
    const { answers } = this;
    this.cancelAutoSave();
    if (!answers) {
      return;
    }
    const isSaved = await this.send(answers);
    if (answers === this.answers) {
      this.error.set(!isSaved);
      if (!isSaved) {
        this.setAutoSaveTimer();
      }
    }
  }

  /** Answers whether the site has them now, as far as that depends on the connection. */
  private async send(answers: AttemptAnswers, isLastTry = false): Promise<boolean> {
    const { timesKept } = answers;
    try {
      const { state } = await answers.send({});
      if (state === 'sent') {
        this.refusal.set('');
      }
      // Somebody who writes on isn't to blame the connection.
      const wasOvertaken = state === 'stored' && answers.timesKept !== timesKept;

      return state === 'sent' || (wasOvertaken && !isLastTry && (await this.send(answers, true)));
    } catch (error) {
      this.logger.warn('Error auto-saving data.', error);
      const isRefused = CoreUtils.isWebServiceError(error);
      if (isRefused) {
        this.refusal.set(CoreErrorHelper.getErrorMessageFromError(error) ?? '');
        this.options.onRefused(error);
      }
      return isRefused;
    }
  }

  private release(): void {
    this.releaseInput?.();
    this.releaseInput = undefined;
  }
}
