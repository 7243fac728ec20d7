import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTextarea } from '@ionic/angular/ion-textarea';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';

import { UiModals, UiPopovers } from '@/services/dialogs/ui-overlays';

const MENU = `
    <ion-list>
      @for (action of actions; track action.name) {
        <ion-item button lines="none" [detail]="false" (click)="choose(action.name)">
          <ion-icon slot="start" aria-hidden="true" [name]="action.icon" />
          <ion-label>{{ action.name }}</ion-label>
        </ion-item>
      }
    </ion-list>
  `;

@Component({
  selector: 'gallery-modal',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-title>{{ title }}</ion-title>
        <ion-buttons slot="end">
          <ion-button aria-label="Close" (click)="close()">
            <ion-icon slot="icon-only" aria-hidden="true" name="fas-xmark" />
          </ion-button>
        </ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <ion-textarea label="Note" labelPlacement="stacked" fill="outline" [rows]="5" />
      <ion-button expand="block" (click)="close('saved')">Save</ion-button>
    </ion-content>
  `,
  styles: `
    ion-content {
      --padding-top: var(--space-4);
      --padding-start: var(--space-4);
      --padding-end: var(--space-4);
    }
    ion-button[expand] {
      margin-block-start: var(--space-4);
    }
  `,
  imports: [
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTextarea,
    IonTitle,
    IonToolbar,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryModalComponent {
  @Input() title = '';

  close(value?: string): void {
    void UiModals.dismiss(value);
  }
}

@Component({
  selector: 'gallery-menu',
  template: MENU,
  imports: [IonIcon, IonItem, IonLabel, IonList],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GalleryMenuComponent {
  readonly actions = [
    { name: 'Download', icon: 'fas-cloud-arrow-down' },
    { name: 'Hide from the list of your courses', icon: 'fas-eye-slash' },
    { name: 'Delete', icon: 'fas-trash' },
  ];

  choose(name: string): void {
    void UiPopovers.dismiss(name);
  }
}

@Component({
  selector: 'gallery-sheet',
  template: MENU,
  imports: [IonIcon, IonItem, IonLabel, IonList],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class GallerySheetComponent extends GalleryMenuComponent {
  override choose(name: string): void {
    void UiModals.dismiss(name);
  }
}
