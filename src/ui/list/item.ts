import { NgTemplateOutlet } from '@angular/common';
import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import type { SiteWrittenItem } from '@/services/sync/written-item.contract';
import { CoreBackButton } from '../back-button/back-button';
import { CoreCollapsibleTitleDirective } from '../collapsible/collapsible-title';
import { CoreContextMenuComponent } from '../context-menu/context-menu';
import { CoreContextMenuItemDirective } from '../context-menu/context-menu-item';
import { CoreFormatTextComponent } from '../format-text/format-text';
import { CoreLoadErrorComponent } from '../load-error/load-error';
import { CoreLoadingComponent } from '../loading/loading';
import { CoreDeletionNoticeComponent } from '../not-sent/deletion-notice';
import type { CoreItemOnDevice } from '../not-sent/item-state';
import { CoreNotSentComponent } from '../not-sent/not-sent';
import { CoreNoticeComponent } from '../notice/notice';
import { CoreFormatDatePipe } from '../pipes/format-date';
import type { CoreBesideList } from '../split-view/beside-list';
import { CoreSwipeNavigationDirective } from '../swipe-navigation/swipe-navigation';
import { CoreUserAvatarComponent } from '../user/user-avatar';

/** A page that shows an item of a list. */
export interface CorePageWithItem {
  /** What ties it to the list. */
  readonly beside: CoreBesideList;
  /** Where its people are looked up. */
  readonly courseId?: number;
  readonly loaded: boolean;
  /** Why there is nothing to show. */
  readonly errorMessage?: string;
  tryAgain(): Promise<void>;
  doRefresh(refresher?: HTMLIonRefresherElement): Promise<void>;
  /** The item, where people can delete such items. */
  getDeletable?(): CoreDeletableItem | undefined;
  delete?(name?: string): Promise<void>;
  /** Keeps an item whose deletion waits. */
  restore?(): Promise<void>;
}

/** An item that somebody has written: as the site has it, or as it waits on this device. */
export interface CoreWrittenItem
  extends Omit<SiteWrittenItem, 'id' | 'timecreated'>, CoreItemOnDevice {}

/** Whoever may change an item deletes it, too. Nobody does while its `deletion` waits. */
export type CoreDeletableItem = Pick<CoreWrittenItem, 'canedit' | 'deletion'>;

/**
 * The screen of an item: its name, elements with `end` in the header and those with `below` below the name, and what else
 * stands inside it. Swiping leads to the next item:
 *
 *     <core-item [page]="this" [name]="entry?.concept">
 *       <ion-button end … />
 *       <core-format-text … />
 *     </core-item>
 *
 * With `written`, it says by itself who has written the item and whether it waits, and has the buttons to change and delete
 * it; elements with `after` come after that.
 */
@Component({
  selector: 'core-item',
  templateUrl: './item.html',
  styleUrl: './item.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleTitleDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreDeletionNoticeComponent,
    CoreFormatTextComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreFormatDatePipe,
    CoreNoticeComponent,
    CoreNotSentComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonIcon,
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
  /** Text; markup with `hasMarkup`. */
  readonly name = input<string>();
  readonly hasMarkup = input(false, { transform: booleanAttribute });
  /** Whether people write here: the name then stands in the header, and leaves the page to the form. */
  readonly isEditor = input(false, { transform: booleanAttribute });
  readonly written = input<CoreWrittenItem>();

  readonly edit = output();

  protected deletable(): CoreDeletableItem | undefined {
    return this.page().getDeletable?.();
  }
}
