import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreQuestionRecord } from '@/questions/question-record';
import { Translate } from '@/services/lang/translate';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { AddonModQuizDeadlineNoticeComponent } from '../components/deadline-notice';
import { AddonModQuizQuestionListComponent } from '../components/question-list';
import { AddonModQuiz } from '../quiz-service';
import type { OpenAttempt } from './open-attempt';

/** All answers of an attempt at a glance, from where people submit it or go back to a question. */
@Component({
  selector: 'addon-mod-quiz-attempt-summary',
  templateUrl: './attempt-summary.html',
  styleUrl: './player-page.scss',
  imports: [
    AddonModQuizDeadlineNoticeComponent,
    AddonModQuizQuestionListComponent,
    CoreLinkDirective,
    CoreNoticeComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModQuizAttemptSummaryComponent {
  readonly open = input.required<OpenAttempt>();
  /** The quiz on the site. */
  readonly moduleUrl = input.required<string>();

  /** Somebody wants to go to a page, maybe to one of its questions. */
  readonly chosen = output<{ page: number; slot?: number }>();
  readonly submitted = output<void>();

  /** What only informs isn't among them. */
  protected readonly questions = computed(() =>
    this.open()
      .summary()
      .filter(({ type, questionnumber }) => type !== 'description' && !!questionnumber),
  );

  protected readonly canReturn = computed(() => this.open().mayAnswer && !this.open().isSequential);
  protected readonly canChoose = () => this.canReturn();

  /** Why it can't be submitted here. */
  protected readonly obstacles = computed(() =>
    AddonModQuiz.findUnsupported(this.open().summary().map(typeOf)).map((type) =>
      Translate.instant('core.question.errorquestionnotsupported', { $a: type }),
    ),
  );

  protected readonly dueDateWarning = computed(() => {
    const { state, timecheckstate } = this.open().attempt();
    if (state !== 'overdue' || !timecheckstate) {
      return undefined;
    }
    const date = CoreTimeUtils.userDate(timecheckstate * 1000);

    return Translate.instant('addon.mod_quiz.overduemustbesubmittedby', { $a: date });
  });
}

const typeOf = ({ type }: CoreQuestionRecord) => type;
