import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import type { AddonModBookRecord } from '../book.contract';
import type { AddonModBookTocChapter } from '../book-service';
import { AddonModBookChapterListComponent } from '../chapter-list';

/** The table of contents of a book. It closes with the id of the chapter that was chosen. */
@Component({
  selector: 'addon-mod-book-toc',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>
          <h1>{{ 'addon.mod_book.toc' | translate }}</h1>
        </ion-title>
        <ion-buttons slot="end">
          <ion-button [attr.aria-label]="'core.close' | translate" (click)="close()">
            <ion-icon slot="icon-only" name="fas-xmark" aria-hidden="true" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <addon-mod-book-chapter-list
        [chapters]="chapters"
        [selected]="selected"
        (choose)="close($event)"
      />
    </ion-content>
  `,
  imports: [
    AddonModBookChapterListComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModBookTocComponent {
  @Input() chapters: AddonModBookTocChapter[] = [];
  @Input() selected?: number;
  @Input() book?: AddonModBookRecord;

  protected close(chapterId?: number): void {
    void UiModals.dismiss(chapterId);
  }
}
