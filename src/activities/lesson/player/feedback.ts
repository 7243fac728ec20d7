import { ChangeDetectionStrategy, Component, computed, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import type { AddonModLessonLessonData } from '../lesson.contract';
import { type AddonModLessonOutcome, canTryAgain } from '../lesson-rules.contract';
import { AddonModLesson } from '../lesson-service';

/** Whether an answer was right, what the teacher says to it, and the ways on. */
@Component({
  selector: 'addon-mod-lesson-feedback',
  template: `
    @if (verdict(); as verdict) {
      <core-notice role="status" [icon]="verdict.icon" [kind]="verdict.kind">
        {{ verdict.text | translate }}
      </core-notice>
    }
    @if (outcome().response; as response) {
      <core-format-text
        [text]="response"
        [component]="component"
        [componentId]="lesson().coursemodule"
      />
    }
    <div class="core-form-buttons">
      @if (isAgain()) {
        @if (outcome().newpageid !== pageId()) {
          <ion-button fill="clear" (click)="chosen.emit(outcome().newpageid)">
            {{ 'addon.mod_lesson.reviewquestioncontinue' | translate }}
          </ion-button>
        }
        <ion-button (click)="chosen.emit(pageId())">
          {{ 'addon.mod_lesson.reviewquestionback' | translate }}
        </ion-button>
      } @else {
        <ion-button (click)="chosen.emit(outcome().newpageid)">
          {{ 'addon.mod_lesson.continue' | translate }}
        </ion-button>
      }
    </div>
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--space-4);
    }
  `,
  imports: [CoreFormatTextComponent, CoreNoticeComponent, IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModLessonFeedbackComponent {
  readonly lesson = input.required<AddonModLessonLessonData>();
  readonly outcome = input.required<AddonModLessonOutcome>();
  readonly isReview = input(false);
  /** The page that was answered. */
  readonly pageId = input.required<number>();

  /** The page to go to. */
  readonly chosen = output<number>();

  protected readonly component = AddonModLesson.component;
  protected readonly isAgain = computed(
    () => !this.isReview() && canTryAgain(this.lesson(), this.outcome()),
  );
  protected readonly verdict = computed(() => verdictOn(this.outcome(), this.lesson().feedback));
}

function verdictOn(outcome: AddonModLessonOutcome, isTold: boolean) {
  const { inmediatejump, isessayquestion, correctanswer, maxattemptsreached } = outcome;
  if (inmediatejump || (!isTold && !isessayquestion)) {
    return undefined;
  }
  if (isessayquestion) {
    return {
      icon: 'fas-pen',
      kind: 'info',
      text: 'addon.mod_lesson.defaultessayresponse',
    } as const;
  }
  if (correctanswer) {
    const text = 'addon.mod_lesson.thatsthecorrectanswer';
    return { icon: 'fas-check', kind: 'success', text } as const;
  }
  const text = maxattemptsreached ? 'maximumnumberofattemptsreached' : 'thatsthewronganswer';

  return { icon: 'fas-xmark', kind: 'warning', text: `addon.mod_lesson.${text}` } as const;
}
