import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  inject,
  input,
  OnInit,
  output,
  signal,
  type Type,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreQuestionBehaviourDelegate } from '@/services/delegates/questions/behaviour-delegate';
import { CoreQuestionDelegate } from '@/services/delegates/questions/question-delegate';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreElementRegistry } from '@/services/util/element-registry';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreQuestionHelper } from './question-helper';
import type {
  CoreQuestionBehaviourButton,
  CoreQuestionRecord,
  CoreQuestionSequenceCheck,
} from './question-record';
import { CoreQuestionTextComponent } from './question-text';

/** A question of an attempt, to be answered inside the form around it, or to be looked at. */
@Component({
  selector: 'core-question',
  templateUrl: './question.html',
  styleUrl: './question.scss',
  imports: [
    CoreDynamicComponent,
    CoreNoticeComponent,
    CoreQuestionTextComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.is-coming]': 'isComing()' },
})
export class CoreQuestionComponent implements OnInit {
  readonly question = input<CoreQuestionRecord>();
  /** The owner of the question's files, and which item of it. */
  readonly component = input<string>();
  readonly componentId = input<number>();
  readonly attemptId = input<number>();
  /** The attempt's use of the questions. */
  readonly usageId = input<number>();
  readonly offlineEnabled = input(false, { transform: booleanAttribute });
  readonly contextLevel = input<string>();
  readonly contextInstanceId = input<number>();
  readonly courseId = input<number>();
  readonly review = input(false, { transform: booleanAttribute });
  readonly preferredBehaviour = input<string>();

  /** Somebody wants the site to do something about this question. */
  readonly buttonClicked = output<CoreQuestionBehaviourButton>();
  /** The question can't be shown, so its page can't be sent. */
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onAbort = output<void>();

  protected readonly loaded = signal(false);
  /** Until it is known what there is to show. Pages keep back what follows, so that nothing moves under a finger. */
  protected readonly isComing = signal(true);
  protected readonly seqCheck = signal<CoreQuestionSequenceCheck | undefined>(undefined);
  protected componentClass?: Type<unknown>;
  protected data: Record<string, unknown> = {};
  protected behaviourComponents: Type<unknown>[] = [];
  protected validationError?: string;

  private readonly logger = CoreLogger.getInstance('CoreQuestionComponent');
  private readonly whenReady = Promise.withResolvers<void>();

  constructor() {
    CoreElementRegistry.register(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement, this);
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => {
      // One of them may know the type.
      if (this.loaded() && !this.componentClass) {
        this.loaded.set(false);
        void this.ngOnInit();
      }
    });
  }

  async ngOnInit(): Promise<void> {
    const question = this.question();
    try {
      if (question && (await this.load(question))) {
        this.loaded.set(true);
      }
    } finally {
      this.isComing.set(false);
      this.whenReady.resolve();
    }
  }

  /** Resolves once the question is shown, or can't be. */
  ready(): Promise<void> {
    return this.whenReady.promise;
  }

  /** Answers sent from now on follow what the site has. */
  updateSequenceCheck(checks: Record<number, CoreQuestionSequenceCheck>): void {
    const check = checks[this.question()?.slot ?? -1];
    if (check) {
      this.seqCheck.set(check);
    }
  }

  protected get buttons(): CoreQuestionBehaviourButton[] {
    // They need the site.
    const isUsable = !this.offlineEnabled() && !this.review();

    return (isUsable && this.question()?.behaviourButtons) || [];
  }

  /** Why there is nothing to show: its script may not have come either. */
  protected get missingReason(): string {
    return CoreQuestionDelegate.isQuestionSupported(this.question()?.type ?? '')
      ? 'core.question.errorquestionnotloaded'
      : 'core.question.errorquestionnotsupported';
  }

  /** Answers false when the question had to be given up. */
  private async load(question: CoreQuestionRecord): Promise<boolean> {
    const { slot } = question;
    await CoreSitePluginsState.whenStarted();
    this.componentClass = await CoreUtils.ignoreErrors(
      CoreQuestionDelegate.getComponentForQuestion(question),
    );
    if (!this.componentClass) {
      return true;
    }
    this.data = this.getData(question);
    CoreQuestionHelper.extractQuestionScripts(question);

    const preferred = this.preferredBehaviour() ?? '';
    const behaviour = CoreQuestionDelegate.getBehaviourForQuestion(question, preferred);
    if (!CoreQuestionBehaviourDelegate.isBehaviourSupported(behaviour)) {
      this.logger.warn('Aborting question because the behaviour is not supported.', slot);
      const reason = Translate.instant('core.question.errorbehaviournotsupported');
      CoreQuestionHelper.showComponentError(this.onAbort, `${reason} ${behaviour}`);
      return false;
    }
    const check = CoreQuestionHelper.getSequenceCheck(question);
    if (!check) {
      this.logger.warn("Aborting question because couldn't retrieve sequence check.", slot);
      CoreQuestionHelper.showComponentError(this.onAbort);
      return false;
    }
    this.seqCheck.set(check);

    CoreQuestionHelper.extractQbehaviourRedoButton(question);
    this.readMarkup(question);
    this.behaviourComponents = await CoreUtils.ignoreErrors(
      CoreQuestionBehaviourDelegate.handleQuestion(behaviour, question),
      [],
    );
    CoreQuestionHelper.removeControls(question);

    return true;
  }

  private readMarkup(question: CoreQuestionRecord): void {
    const error = CoreQuestionHelper.getValidationErrorFromHtml(question);
    const { localAnswers } = question;
    this.validationError = localAnswers
      ? CoreQuestionDelegate.getValidationError(
          question,
          localAnswers,
          error,
          this.component() ?? '',
          this.attemptId() ?? 0,
        )
      : error;
    CoreQuestionHelper.loadLocalAnswersInHtml(question);
    CoreQuestionHelper.extractQuestionFeedback(question);
    CoreQuestionHelper.extractQuestionComment(question);
  }

  private getData(question: CoreQuestionRecord): Record<string, unknown> {
    return {
      question,
      component: this.component(),
      componentId: this.componentId(),
      attemptId: this.attemptId(),
      offlineEnabled: this.offlineEnabled(),
      contextLevel: this.contextLevel(),
      contextInstanceId: this.contextInstanceId(),
      courseId: this.courseId(),
      review: this.review(),
      preferredBehaviour: this.preferredBehaviour(),
      buttonClicked: this.buttonClicked,
      onAbort: this.onAbort,
    };
  }
}
