import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { CoreQuestionBehaviourDelegate } from '@/services/delegates/questions/behaviour-delegate';
import { CoreQuestionDelegate } from '@/services/delegates/questions/question-delegate';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { AddonModQuizAccessRuleDelegate } from './access-rules/access-rule-delegate';
import { attemptWorkId } from './attempt-work';
import { AddonModQuizAttemptInfoComponent } from './components/attempt-info';
import { AddonModQuizAttemptStateComponent } from './components/attempt-state';
import { AddonModQuizDeadlineNoticeComponent } from './components/deadline-notice';
import { formatGrade, gradeOfAttempt } from './quiz-grades';
import { AddonModQuizHelper } from './quiz-helper';
import {
  ADDON_MOD_QUIZ_PAGE_NAME,
  AddonModQuiz,
  type AddonModQuizAttemptRecord,
  type AddonModQuizRecord,
} from './quiz-service';
import { AddonModQuizSync } from './quiz-sync';

interface ShownQuiz {
  quiz: AddonModQuizRecord;
  /** The newest first. */
  attempts: AddonModQuizAttemptRecord[];
  isClosedUnsent: boolean;
}

/** A quiz: what the person has done in it so far, and the way to take it. */
@Component({
  selector: 'addon-mod-quiz-index',
  templateUrl: './quiz-index.html',
  styleUrl: './quiz-index.scss',
  imports: [
    AddonModQuizAttemptInfoComponent,
    AddonModQuizAttemptStateComponent,
    AddonModQuizDeadlineNoticeComponent,
    CoreCourseActivityComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreNoticeComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModQuizIndexComponent extends CoreCourseActivityComponentBase<ShownQuiz> {
  readonly syncService = AddonModQuizSync;

  quiz?: AddonModQuizRecord;
  /** The newest first. */
  attempts: AddonModQuizAttemptRecord[] = [];
  gradeResult?: string;
  preventMessages: string[] = [];
  hasSupportedQuestions = true;
  unsupportedQuestions: string[] = [];
  unsupportedRules: string[] = [];
  behaviourSupported = true;
  /** What people can do now; empty when they can't take the quiz here. */
  buttonText = '';

  private isClosedUnsent = false;

  constructor() {
    super();
    // They may bring questions, behaviours and rules.
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => void this.loadAgain());
  }

  /** Whether only the site can show the quiz. */
  get needsBrowser(): boolean {
    const { hasSupportedQuestions, unsupportedRules, behaviourSupported } = this;

    return !hasSupportedQuestions || unsupportedRules.length > 0 || !behaviourSupported;
  }

  /** The site takes nothing more for a closed attempt. What it lacks can only be read. */
  override get hasNewerWork(): boolean {
    return this.isClosedUnsent;
  }

  /** What was done in the player goes first, so that it shows. */
  protected override async comeBack(): Promise<void> {
    await this.syncService.syncFirst(this.module().instance, this.siteId);
    await super.comeBack();
  }

  gradeOf(attempt: AddonModQuizAttemptRecord): string | undefined {
    const grade = gradeOfAttempt(this.quiz!, attempt);

    return grade === undefined ? undefined : formatGrade(this.quiz!, grade);
  }

  async attemptQuiz(): Promise<void> {
    // The address says which attempt was asked for: opened again later, it begins no other one.
    const params = { attempt: AddonModQuiz.getNextNumber(this.quiz!) };
    await CoreNavigator.navigateToSitePath(`${this.path}/player`, { params });
  }

  async reviewAttempt(attemptId: number): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${this.path}/review/${attemptId}`);
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<ShownQuiz> {
    const { siteId } = this;
    const quiz = await AddonModQuiz.getQuiz(this.componentId, { siteId, readingStrategy });
    const attempts = await AddonModQuizHelper.loadOfflineState(quiz.attempts, siteId);
    await Promise.all([
      CoreSitePluginsState.whenStarted(),
      AddonModQuizAccessRuleDelegate.ready(),
      CoreQuestionDelegate.ready(),
      CoreQuestionBehaviourDelegate.ready(),
    ]);

    return {
      quiz,
      attempts: attempts.reverse(),
      isClosedUnsent: await this.hasUnsentOfClosed(quiz),
    };
  }

  protected override async prepare({ quiz, attempts, isClosedUnsent }: ShownQuiz): Promise<void> {
    const { finalgrade, questiontypes, preferredbehaviour } = quiz;
    this.quiz = quiz;
    this.attempts = attempts;
    this.gradeResult = finalgrade === undefined ? undefined : formatGrade(quiz, finalgrade);
    this.unsupportedQuestions = AddonModQuiz.findUnsupported(questiontypes);
    this.hasSupportedQuestions =
      !questiontypes.length || this.unsupportedQuestions.length < questiontypes.length;
    this.unsupportedRules = quiz.activerulenames.filter(
      (rule) => !AddonModQuizAccessRuleDelegate.isAccessRuleSupported(rule),
    );
    this.behaviourSupported =
      CoreQuestionBehaviourDelegate.isBehaviourSupported(preferredbehaviour);
    this.isClosedUnsent = isClosedUnsent;
    this.hasOffline = attempts.some(({ finishedOffline }) => finishedOffline);

    const open = AddonModQuiz.getOpenAttempt(quiz);
    this.preventMessages = open ? [] : quiz.preventnewattemptreasons;
    this.buttonText = this.findButtonText(quiz, !!open);
    this.dataRetrieved.emit(quiz);
  }

  private async hasUnsentOfClosed({ id, attempts }: AddonModQuizRecord): Promise<boolean> {
    const unsent = await AddonModQuizSync.getUnsent(id, this.siteId);
    const closed = attempts.filter(({ state }) => AddonModQuiz.isAttemptCompleted(state));

    return closed.some((attempt) =>
      unsent.some(({ entry }) => entry.id === attemptWorkId(attempt.id)),
    );
  }

  private get path(): string {
    return `${ADDON_MOD_QUIZ_PAGE_NAME}/${this.courseId()}/${this.componentId}`;
  }

  private findButtonText({ hasquestions, attempts }: AddonModQuizRecord, isOpen: boolean): string {
    if (!hasquestions || this.needsBrowser || this.preventMessages.length || this.hasOffline) {
      return '';
    }
    if (isOpen) {
      return 'addon.mod_quiz.continueattemptquiz';
    }

    return attempts.length ? 'addon.mod_quiz.reattemptquiz' : 'addon.mod_quiz.attemptquiz';
  }
}
