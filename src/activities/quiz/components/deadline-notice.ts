import { ChangeDetectionStrategy, Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import {
  AddonModQuiz,
  type AddonModQuizAttemptRecord,
  type AddonModQuizRecord,
} from '../quiz-service';

/** Tells of an attempt that goes on, or has ended, without the site, and until when the site needs it. */
@Component({
  selector: 'addon-mod-quiz-deadline-notice',
  template: `
    @if (!attempt().isRefused && (attempt().finishedOffline || deadline())) {
      <core-notice icon="fas-arrows-rotate" kind="info">
        @if (attempt().finishedOffline) {
          {{ 'addon.mod_quiz.finishedofflinenotice' | translate }}
        }
        @if (deadline(); as date) {
          {{ 'addon.mod_quiz.hastoarriveby' | translate: { $a: date } }}
        }
      </core-notice>
    }
  `,
  styles: ':host:empty { display: none }',
  imports: [CoreNoticeComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModQuizDeadlineNoticeComponent {
  readonly quiz = input.required<AddonModQuizRecord>();
  readonly attempt = input.required<AddonModQuizAttemptRecord>();

  protected readonly deadline = computed(() => {
    const time = AddonModQuiz.getDeadline(this.quiz(), this.attempt());

    return time && CoreTimeUtils.userDate(time * 1000);
  });
}
