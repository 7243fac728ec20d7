import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreFileComponent } from '@/ui/files/file';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonModLessonLessonData, AddonModLessonMenuPage } from '../lesson.contract';

/** What belongs to a lesson, and its pages. Closes with the id of the page to go to. */
@Component({
  selector: 'page-addon-mod-lesson-menu-modal',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>
            <core-format-text [text]="lesson.name" [adaptImg]="false" />
          </h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="closeModal()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <nav [attr.aria-label]="'addon.mod_lesson.lessonmenu' | translate">
        @if (lesson.mediafiles[0]; as file) {
          <h2>{{ 'addon.mod_lesson.linkedmedia' | translate }}</h2>
          <core-file [file]="file" [component]="component" [componentId]="lesson.coursemodule" />
        }
        @if (hasPages) {
          <h2>{{ 'addon.mod_lesson.lessonmenu' | translate }}</h2>
          <ion-list>
            @for (page of pages; track page.id) {
              <ion-item
                button
                detail
                [attr.aria-current]="page.id === currentPage ? 'page' : 'false'"
                (click)="closeModal(page.id)"
              >
                <ion-label>
                  <core-format-text [text]="page.title" [adaptImg]="false" />
                </ion-label>
              </ion-item>
            }
          </ion-list>
        }
      </nav>
    </ion-content>
  `,
  styles: `
    h2 {
      padding: var(--space-4) var(--space-4) var(--space-2);
    }
    [aria-current='page'] {
      font-weight: var(--weight-strong);
    }
  `,
  imports: [
    CoreFileComponent,
    CoreFormatTextComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModLessonMenuModalPage {
  // The kit sets these fields itself, so they can't be signals.
  @Input({ required: true }) lesson!: AddonModLessonLessonData;
  @Input({ required: true }) component!: string;
  @Input() hasPages = false;
  /** Absent once the retake is over. */
  @Input() currentPage?: number;

  protected get pages(): AddonModLessonMenuPage[] {
    return this.lesson.pages.filter(
      ({ display, displayinmenublock }) => display && displayinmenublock,
    );
  }

  protected closeModal(pageId?: number): void {
    void UiModals.dismiss(pageId);
  }
}
