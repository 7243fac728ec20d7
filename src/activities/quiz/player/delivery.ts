import { signal } from '@angular/core';

import { CoreNetwork } from '@/platform/network';
import { CoreSilentError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { endsSoon } from '@/services/sync/patience';
import { CoreSync } from '@/services/sync/sync';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import type { QuizAttemptResult } from '../attempt-work';
import { ADDON_MOD_QUIZ_COMPONENT, AddonModQuiz, type AddonModQuizRecord } from '../quiz-service';
import { AddonModQuizSync } from '../quiz-sync';
import type { AttemptAnswers } from './attempt-answers';
import { AddonModQuizAutoSave } from './auto-save';

/** How long to wait for a site that didn't answer when the time was up. */
const TRY_AGAIN_AFTER = 5000;
/** How long people wait before they hear that the site keeps silent. */
const LONGEST_SILENCE = 15_000;
/** Right before the end, everything is sent anyway. */
const LAST_SECONDS = 5;

interface Options {
  /** How many seconds the attempt still has. */
  getTimeLeft: () => number;
  /** The site doesn't want what was saved by itself. */
  onRefused: (error: unknown) => void;
  /** The site has something to say to what it took. */
  onRemark: (remark: string) => void;
}

/** Brings to the site what somebody does in an attempt: by itself while they think, and at once when they go on. */
export class AttemptDelivery {
  readonly isSending = signal(false);
  readonly autoSave: AddonModQuizAutoSave;

  private readonly isOffline: boolean;
  private answers?: AttemptAnswers;
  private sending?: Promise<unknown>;
  private isHeld = false;

  constructor(
    private readonly quiz: AddonModQuizRecord,
    private readonly siteId: string,
    private readonly options: Options,
  ) {
    const { autosaveperiod: period = 0 } = quiz;
    this.isOffline = AddonModQuiz.isQuizOffline(quiz);
    this.autoSave = new AddonModQuizAutoSave({
      period,
      isEager: !!period || this.isOffline,
      canSave: () => options.getTimeLeft() > period + LAST_SECONDS,
      onRefused: options.onRefused,
    });
  }

  /** Keeps the synchronisation away while somebody works on the attempt, but for one that a silent site holds up. */
  async hold(): Promise<void> {
    const { siteId, quiz } = this;
    this.isHeld = true;
    await AddonModQuizSync.waitForSync(quiz.id, siteId);
    if (this.isHeld) {
      CoreSync.blockOperation(ADDON_MOD_QUIZ_COMPONENT, quiz.id, '', siteId);
    }
  }

  letGo(): void {
    this.isHeld = false;
    this.stopSaving();
    CoreSync.unblockOperation(ADDON_MOD_QUIZ_COMPONENT, this.quiz.id, '', this.siteId);
  }

  /** Looks after these answers from now on, or goes on with those before. */
  startSaving(answers = this.answers): void {
    this.answers = answers;
    if (answers && this.isHeld) {
      this.autoSave.startCheckChangesProcess(answers);
      if (this.isOffline) {
        // Until the page is drawn anew, its fields hold what they held before.
        void CoreWait.nextTick().then(() => this.autoSave.saveNow());
      }
    }
  }

  stopSaving(): void {
    this.autoSave.stopCheckChangesProcess();
    this.autoSave.cancelAutoSave();
  }

  /** People go on only with what the site has. */
  async sendFirst(send: () => Promise<CoreSendResult<QuizAttemptResult>>): Promise<void> {
    const { state } = await this.send(async () => {
      const sending = send();

      return (await endsSoon(sending, LONGEST_SILENCE)) ? sending : { state: 'stored' };
    });
    if (state === 'stored' && CoreSites.getCurrentSite()?.isLoggedOut()) {
      throw new CoreSilentError('The person is asked to sign in again');
    }
    if (state === 'stored') {
      throw new Error(Translate.instant('addon.mod_quiz.errornotreached'));
    }
  }

  /** The same where it may also wait on this device. */
  async send(
    send: () => Promise<CoreSendResult<QuizAttemptResult>>,
  ): Promise<CoreSendResult<QuizAttemptResult>> {
    this.isSending.set(true);
    try {
      const sending = send();
      this.sending = sending;
      const result = await sending;
      if (result.state === 'sent') {
        // Else the site still has to be tried.
        this.autoSave.cancelAutoSave();
        this.autoSave.hideAutoSaveError();
        this.tellRemark(result.answer);
      }
      return result;
    } finally {
      this.isSending.set(false);
    }
  }

  /** Whether what is being sent can't get lost any more: it was stored first, and nobody waits long for a silent site. */
  async isSafe(): Promise<boolean> {
    const { sending = Promise.resolve() } = this;

    return !(await endsSoon(sending)) || CoreUtils.promiseWorks(sending);
  }

  /** Tells the site that the time is up until it answers; nothing when nobody waits for that any more. */
  async sendTimeUp(
    answers: AttemptAnswers,
    isWaiting: () => boolean,
  ): Promise<QuizAttemptResult | undefined> {
    const send = () => answers.send({ isFinal: true, timeUp: true });
    let result = await send();
    while (result.state === 'stored') {
      await CoreWait.wait(TRY_AGAIN_AFTER);
      if (!isWaiting()) {
        // The synchronisation goes on with it.
        return undefined;
      }
      result = await send();
    }
    this.tellRemark(result.answer);

    return result.answer;
  }

  /** Nobody works on the attempt any more, so what waits of it goes out, or shows as waiting. */
  async sendRest(): Promise<void> {
    const { siteId, quiz } = this;
    const result = CoreNetwork.isOnline()
      ? await CoreUtils.ignoreErrors(AddonModQuizSync.syncActivity(quiz.id, siteId))
      : undefined;
    if (!result?.updated) {
      AddonModQuizSync.announce(quiz.id, siteId);
    }
  }

  private tellRemark({ remark }: QuizAttemptResult): void {
    if (remark) {
      this.options.onRemark(remark);
    }
  }
}
