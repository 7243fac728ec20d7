import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreBackButton } from '../back-button/back-button';
import { CoreCollapsibleTitleDirective } from '../collapsible/collapsible-title';
import { CoreFormatTextComponent } from '../format-text/format-text';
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

/** Where a name stands on the site that may hold markup. */
export interface CoreNameContext {
  contextLevel: string;
  contextInstanceId?: number;
  courseId?: number;
}

/**
 * The screen of an item: its name, elements with `end` in the header and those with `below` below the name, and what else
 * stands inside it. Swiping leads to the next item:
 *
 *     <core-item [page]="this" [name]="entry?.concept">
 *       <ion-button end … />
 *       <core-format-text … />
 *     </core-item>
 */
@Component({
  selector: 'core-item',
  templateUrl: './item.html',
  styleUrl: './item.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleTitleDirective,
    CoreFormatTextComponent,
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
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreItemComponent {
  readonly page = input.required<CorePageWithItem>();
  /** Text; markup with `nameContext`. */
  readonly name = input<string>();
  readonly nameContext = input<CoreNameContext>();
  /** Whether people write here: the name then stands in the header, and leaves the page to the form. */
  readonly isEditor = input(false, { transform: booleanAttribute });
}
