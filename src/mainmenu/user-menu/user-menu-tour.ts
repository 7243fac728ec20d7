import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreTours } from '@/ui/tours/tours';

/** Says what is behind the picture of whoever is signed in. */
@Component({
  selector: 'core-mainmenu-user-menu-tour',
  template: `
    <h1>{{ 'core.mainmenu.usermenutourtitle' | translate }}</h1>
    <p>{{ 'core.mainmenu.usermenutourdescription' | translate }}</p>
    <ion-button expand="block" (click)="dismiss()">
      {{ 'core.endonesteptour' | translate }}
    </ion-button>
  `,
  styles: `
    :host {
      display: block;
      padding: var(--space-6);
    }
    p {
      margin-block: var(--space-2) var(--space-4);
    }
  `,
  imports: [IonButton, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreMainMenuUserMenuTourComponent {
  protected async dismiss(): Promise<void> {
    await CoreTours.dismiss();
  }
}
