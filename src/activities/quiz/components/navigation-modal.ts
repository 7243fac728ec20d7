import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreQuestionRecord } from '@/questions/question-record';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { AddonModQuizQuestionListComponent } from './question-list';

/** The questions of an attempt, beside the page. Closes with the page and the slot to go to; page -1 is the summary. */
@Component({
  selector: 'addon-mod-quiz-navigation-modal',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ 'addon.mod_quiz.quiznavigation' | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="closeModal()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content class="addon-mod_quiz-navigation-modal">
      <nav [attr.aria-label]="'addon.mod_quiz.quiznavigation' | translate">
        <addon-mod-quiz-question-list
          [questions]="navigation"
          [currentPage]="summaryShown ? undefined : currentPage"
          [isDisabled]="isDisabled"
          (chosen)="loadPage($event.page, $event.slot)"
        />
      </nav>
    </ion-content>
    @if (!isReview) {
      <ion-footer>
        <ion-toolbar>
          <div class="core-form-buttons">
            <ion-button
              expand="block"
              fill="outline"
              [disabled]="isSequential && nextPage !== -1"
              (click)="loadPage(-1)"
            >
              {{ 'addon.mod_quiz.finishattemptdots' | translate }}
            </ion-button>
          </div>
        </ion-toolbar>
      </ion-footer>
    }
  `,
  imports: [
    AddonModQuizQuestionListComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModQuizNavigationModalComponent {
  // The kit sets these fields itself, so they can't be signals.
  @Input() navigation: CoreQuestionRecord[] = [];
  @Input() summaryShown = false;
  @Input() currentPage?: number;
  @Input() nextPage?: number;
  @Input() isReview = false;
  @Input() isSequential = false;

  protected readonly isDisabled = ({ page }: CoreQuestionRecord) =>
    !this.isReview && this.isSequential && page !== this.currentPage;

  protected async closeModal(): Promise<void> {
    await UiModals.dismiss();
  }

  protected async loadPage(page: number, slot?: number): Promise<void> {
    await UiModals.dismiss({ page, slot });
  }
}
