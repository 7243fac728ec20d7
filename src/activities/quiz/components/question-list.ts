import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreQuestionHelper } from '@/questions/question-helper';
import type { CoreQuestionRecord } from '@/questions/question-record';

/** The questions of an attempt, each with its state. Where `canChoose` allows it, they can be gone to. */
@Component({
  selector: 'addon-mod-quiz-question-list',
  template: `
    <ion-list>
      @for (question of questions(); track question.slot) {
        <ion-item
          [class]="question.stateClass"
          [button]="canChoose()(question) || isDisabled()(question)"
          [disabled]="isDisabled()(question)"
          [detail]="false"
          [attr.aria-current]="question.page === currentPage() ? 'page' : 'false'"
          (click)="canChoose()(question) && chosen.emit(question)"
        >
          <ion-label>
            @if (isInformation(question)) {
              {{ 'core.question.information' | translate }}
            } @else {
              {{ 'core.question.questionno' | translate: { $a: question.questionnumber } }}
            }
            @if (question.status) {
              <p>{{ question.status }}</p>
            }
          </ion-label>
          @if (isInformation(question)) {
            <ion-icon slot="end" name="fas-circle-info" aria-hidden="true" />
          } @else if (iconOf(question); as icon) {
            <ion-icon slot="end" aria-hidden="true" [name]="icon.name" [color]="icon.color" />
          }
        </ion-item>
      }
    </ion-list>
  `,
  styles: `
    ion-list {
      padding: 0;
    }
    .core-question-blocked,
    .core-question-complete,
    .core-question-answersaved,
    .core-question-requiresgrading {
      --background: var(--ground);
    }
    .core-question-notyetanswered p,
    .core-question-invalidanswer p {
      color: var(--warning);
      font-weight: var(--weight-strong);
    }
  `,
  imports: [IonIcon, IonItem, IonLabel, IonList, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModQuizQuestionListComponent {
  readonly questions = input.required<CoreQuestionRecord[]>();
  /** The page that is shown, if any is. */
  readonly currentPage = input<number>();
  readonly canChoose = input<(question: CoreQuestionRecord) => boolean>(() => true);
  readonly isDisabled = input<(question: CoreQuestionRecord) => boolean>(() => false);

  readonly chosen = output<CoreQuestionRecord>();

  protected isInformation({ type, questionnumber }: CoreQuestionRecord): boolean {
    return type === 'description' || !questionnumber;
  }

  protected iconOf({ stateclass }: CoreQuestionRecord) {
    return CoreQuestionHelper.getStateIcon(stateclass);
  }
}
