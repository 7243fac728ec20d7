import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  inject,
  input,
  OnInit,
  TemplateRef,
  viewChild,
  ViewContainerRef,
} from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreBackButton } from '../back-button/back-button';

/**
 * The header of a page that needs no more than the way back and a title:
 *
 *     <core-page-header>{{ 'core.settings.about' | translate }}</core-page-header>
 */
@Component({
  selector: 'core-page-header',
  template: `
    <ng-template>
      <ion-header [attr.collapsible]="collapsible() ? '' : null">
        <ion-toolbar>
          <ion-buttons slot="start"
            ><ion-back-button [text]="'core.back' | translate"
          /></ion-buttons>
          <ion-title>
            <h1><ng-content /></h1>
          </ion-title>
        </ion-toolbar>
      </ion-header>
    </ng-template>
  `,
  imports: [CoreBackButton, IonButtons, IonHeader, IonTitle, IonToolbar, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { hidden: '' },
})
export class CorePageHeaderComponent implements OnInit {
  /** Whether the page has a large title, which this one replaces as people read on. */
  readonly collapsible = input(false, { transform: booleanAttribute });

  private readonly header = viewChild.required(TemplateRef);
  private readonly place = inject(ViewContainerRef);

  ngOnInit(): void {
    // Beside this element: the kit and the styles look for headers right in the page.
    this.place.createEmbeddedView(this.header());
  }
}
