import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { formatGrade, gradeOfAttempt } from '../quiz-grades';
import type { AddonModQuizAttemptRecord, AddonModQuizRecord } from '../quiz-service';

/** What there is to know about an attempt: its times, marks and grade, and what the site says to it. */
@Component({
  selector: 'addon-mod-quiz-attempt-info',
  template: `
    <dl class="core-facts is-table">
      @for (row of rows; track row.title) {
        <dt>{{ row.title | translate }}</dt>
        <dd>{{ row.text }}</dd>
      }
      @for (row of additionalData(); track row.id) {
        <dt>{{ row.title }}</dt>
        <dd>
          <core-format-text [text]="row.content" />
        </dd>
      }
    </dl>
  `,
  imports: [CoreFormatTextComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModQuizAttemptInfoComponent {
  readonly quiz = input.required<AddonModQuizRecord>();
  readonly attempt = input.required<AddonModQuizAttemptRecord>();
  readonly additionalData = input<{ id: string; title: string; content: string }[]>([]);

  protected get rows(): { title: string; text: string }[] {
    const { timestart, timefinish, sumgrades } = this.attempt();
    const quiz = this.quiz();
    const date = (time: number) => CoreTimeUtils.userDate(time * 1000);
    const rows = [{ title: 'addon.mod_quiz.startedon', text: date(timestart) }];
    if (timefinish) {
      const time = CoreTimeHelper.formatTime(timefinish - timestart);
      rows.push({ title: 'addon.mod_quiz.completedon', text: date(timefinish) });
      rows.push({ title: 'addon.mod_quiz.attemptduration', text: time });
    }
    const grade = gradeOfAttempt(quiz, this.attempt());
    if (sumgrades !== undefined && grade !== undefined) {
      const outOf = (value: number, most: number) =>
        Translate.instant('addon.mod_quiz.outof', {
          $a: { grade: formatGrade(quiz, value), maxgrade: formatGrade(quiz, most) },
        });
      if (quiz.sumgrades !== quiz.grade) {
        rows.push({ title: 'addon.mod_quiz.marks', text: outOf(sumgrades, quiz.sumgrades) });
      }
      rows.push({ title: 'addon.mod_quiz.grade', text: outOf(grade, quiz.grade) });
    }

    return rows;
  }
}
