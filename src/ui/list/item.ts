import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreBackButton } from '../back-button/back-button';
import { CoreLoadErrorComponent } from '../load-error/load-error';
import { CoreLoadingComponent } from '../loading/loading';
import type { CoreBesideList } from '../split-view/beside-list';
import { CoreSwipeNavigationDirective } from '../swipe-navigation/swipe-navigation';

/** A page that shows an item of a list. */
export interface CorePageWithItem {
  /** What ties it to the list. */
  readonly beside: CoreBesideList;
  readonly loaded: boolean;
  /** Why there is nothing to show. */
  readonly errorMessage?: string;
  tryAgain(): Promise<void>;
  doRefresh(refresher?: HTMLIonRefresherElement): Promise<void>;
}

/**
 * The screen of an item: its name, buttons with `end` in the header, and what stands inside it. Swiping leads to the next
 * item: `<core-item [page]="this" [name]="entry?.concept">…</core-item>`.
 */
@Component({
  selector: 'core-item',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><ion-back-button [text]="'core.back' | translate" /></ion-buttons>
        <ion-title>
          <h1>{{ name() }}</h1>
        </ion-title>
        <ion-buttons slot="end"><ng-content select="[end]" /></ion-buttons>
      </ion-toolbar>
    </ion-header>
    <ion-content [core-swipe-navigation]="page().beside.navigator">
      <ion-refresher
        slot="fixed"
        [disabled]="!page().loaded"
        (ionRefresh)="page().doRefresh($event.target)"
      >
        <ion-refresher-content [pullingText]="'core.pulltorefresh' | translate" />
      </ion-refresher>
      <core-loading shape="text" [hideUntil]="page().loaded">
        @if (page().errorMessage !== undefined) {
          <core-load-error [message]="page().errorMessage!" (tryAgain)="page().tryAgain()" />
        } @else {
          <ng-content />
        }
      </core-loading>
    </ion-content>
  `,
  styles: ':host { display: contents }',
  imports: [
    CoreBackButton,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreSwipeNavigationDirective,
    IonButtons,
    IonContent,
    IonHeader,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreItemComponent {
  readonly page = input.required<CorePageWithItem>();
  readonly name = input<string>();
}
