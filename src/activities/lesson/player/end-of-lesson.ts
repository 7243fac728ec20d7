import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import type { AddonModLessonLessonData } from '../lesson.contract';
import type { AddonModLessonResult } from '../lesson-rules.contract';
import { AddonModLessonHelper } from '../lesson-helper';
import type { RetakeEnd } from './open-retake';

/** What somebody has reached in a retake, and where they can go on. */
@Component({
  selector: 'addon-mod-lesson-end',
  template: `
    <h2 tabindex="-1">{{ 'addon.mod_lesson.gradelesson' | translate }}</h2>
    @if (end().isStored) {
      <core-notice icon="fas-arrows-rotate" kind="info" role="status">
        {{ 'addon.mod_lesson.finishretakeoffline' | translate }}
      </core-notice>
    }
    @if (grade(); as grade) {
      <p class="grade">{{ grade }}</p>
    }
    <ul>
      @for (line of lines(); track line) {
        <li>{{ line }}</li>
      }
    </ul>
    <div class="core-form-buttons">
      @if (canReview()) {
        <ion-button fill="outline" (click)="review.emit()">
          {{ 'addon.mod_lesson.reviewlesson' | translate }}
        </ion-button>
      }
      @if (next(); as link) {
        @if (link.formatted) {
          <ion-button core-link capture [href]="link.href">
            {{ link.label }}
            <ion-icon slot="end" name="fas-chevron-right" aria-hidden="true" />
          </ion-button>
        } @else {
          <core-format-text [text]="lesson().activitylink" />
        }
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--space-4);
    }
    h2 {
      font-size: var(--text-title);
    }
    .grade {
      font-size: var(--text-display);
      font-weight: var(--weight-strong);
    }
    ul {
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li + li {
      margin-block-start: var(--space-2);
    }
  `,
  imports: [
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreNoticeComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModLessonEndComponent {
  readonly lesson = input.required<AddonModLessonLessonData>();
  readonly end = input.required<RetakeEnd>();

  readonly review = output<void>();

  protected readonly grade = computed(() => {
    const { grade: outof, access } = this.lesson();
    const { percent } = this.end().result ?? {};
    if (percent === undefined || access.canmanage) {
      return undefined;
    }

    return outof
      ? say('yourcurrentgradeisoutof', { grade: rounded((percent / 100) * outof), total: outof })
      : Translate.instant('core.percentagenumber', { $a: rounded(percent) });
  });
  protected readonly lines = computed(() => {
    const { result } = this.end();

    return result ? linesOf(this.lesson(), result) : [];
  });
  protected readonly canReview = computed(
    () => this.lesson().canreview && !this.lesson().access.canmanage && !this.end().isStored,
  );
  protected readonly next = computed(() => {
    const { activitylink } = this.lesson();

    return activitylink ? AddonModLessonHelper.formatActivityLink(activitylink) : undefined;
  });
}

/** All that there is to say about a result, in this order. */
function linesOf(lesson: AddonModLessonLessonData, result: AddonModLessonResult): string[] {
  const { answered, correct, earned, total, essays, essaypoints, percent, outoftime } = result;
  const { completiontimespent, minquestions, progressbar, access } = lesson;
  const isAsked = percent !== undefined;
  const needed = CoreTimeHelper.formatTime(completiontimespent);
  const points = { score: rounded(earned), grade: rounded(total) };

  return [
    result.timespent < completiontimespent && say('notenoughtimespent', needed),
    isAsked && say('numberofpagesviewed', answered),
    isAsked && answered < minquestions && say('youshouldview', minquestions),
    isAsked && answered > 0 && say('numberofcorrectanswers', correct),
    essays > 0 && say('displayscorewithessays', { ...points, essays, points: essaypoints }),
    !essays && answered > 0 && say('displayscorewithoutessays', points),
    outoftime && !answered && say('eolstudentoutoftimenoanswers'),
    !isAsked && say('welldone'),
    progressbar && outoftime && say('progresscompleted', result.progress),
    access.canmanage && say('displayofgrade'),
    access.canmanage && lesson.canreview && say('modattemptsnoteacher'),
  ].filter((line) => !!line) as string[];
}

const say = (key: string, params: unknown = {}): string =>
  Translate.instant(`addon.mod_lesson.${key}`, { $a: params });
const rounded = (number: number) => Number(number.toFixed(2));
