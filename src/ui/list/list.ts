import {
  ChangeDetectionStrategy,
  Component,
  computed,
  forwardRef,
  input,
  output,
} from '@angular/core';

import type { CoreSiteListManager } from '@/services/lists/site-list-manager';
import { CoreLoadErrorComponent } from '../load-error/load-error';
import { CoreLoadingComponent } from '../loading/loading';
import { CoreListFrameComponent } from './list-frame';
import { CORE_SHOWN_LIST } from './list-item';
import { CoreListItemsComponent } from './list-items';

/** A page whose content is a list. */
export interface CorePageWithList {
  readonly list: CoreSiteListManager;
  readonly loaded: boolean;
  /** Why there is nothing to show. */
  readonly errorMessage?: string;
  tryAgain(): Promise<void>;
  doRefresh(refresher?: HTMLIonRefresherElement): Promise<void>;
}

/**
 * The content of a page with a list, which stands below the page's header. Rows stand inside it, and elements with `above`
 * what stands above them, such as a search:
 *
 *     <core-list [page]="this" emptyIcon="fas-award" [emptyText]="…">
 *       <core-search-box above … />
 *       @for (badge of list.items; track badge.id) {
 *         <ion-item button [coreListItem]="badge">…</ion-item>
 *       }
 *     </core-list>
 */
@Component({
  selector: 'core-list',
  template: `
    <core-list-frame
      #frame
      [list]="list()"
      [canRefresh]="page().loaded"
      [newText]="newText()"
      (refresh)="page().doRefresh($event)"
      (addItem)="addItem.emit()"
    >
      <ng-content select="[above]" />
      <core-loading shape="list" [hideUntil]="page().loaded">
        @if (page().errorMessage !== undefined) {
          <core-load-error [message]="page().errorMessage!" (tryAgain)="page().tryAgain()" />
        } @else {
          <core-list-items
            [list]="list()"
            [emptyIcon]="emptyIcon()"
            [emptyText]="emptyText()"
            [newText]="frame.isWide ? newText() : undefined"
            (refresh)="page().doRefresh()"
            (addItem)="addItem.emit()"
          >
            <ng-content />
          </core-list-items>
        }
      </core-loading>
    </core-list-frame>
  `,
  styles: ':host { display: contents }',
  imports: [
    CoreListFrameComponent,
    CoreListItemsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
  ],
  providers: [{ provide: CORE_SHOWN_LIST, useExisting: forwardRef(() => CoreListComponent) }],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreListComponent {
  readonly page = input.required<CorePageWithList>();
  readonly emptyIcon = input.required<string>();
  readonly emptyText = input.required<string>();
  /** What the button for a new item says; nothing while people can't add any. */
  readonly newText = input<string>();

  readonly addItem = output();

  readonly list = computed(() => this.page().list);
}
