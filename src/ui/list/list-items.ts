import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreSiteListManager } from '@/services/lists/site-list-manager';
import { CoreEmptyBoxComponent } from '../empty-box/empty-box';
import { CoreInfiniteLoadingComponent } from '../loading/infinite-loading';
import { CoreLoadingComponent } from '../loading/loading';
import { CoreNoticeComponent } from '../notice/notice';

/**
 * The rows of a list that stand inside it, or why there are none, and the next page when people get there. Elements with `tool`,
 * such as the order, stand beside the button for a new item.
 */
@Component({
  selector: 'core-list-items',
  template: `
    @if (list().isChoosing()) {
      <core-loading shape="list" />
    } @else if (list().getSource().problem; as problem) {
      <core-notice icon="fas-triangle-exclamation" kind="warning" role="alert">
        {{ problem }}
        <ion-button fill="clear" (click)="refresh.emit()">
          {{ 'core.tryagain' | translate }}
        </ion-button>
      </core-notice>
    } @else if (list().empty && emptyText()) {
      <core-empty-box
        [attr.role]="list().isChosen ? 'alert' : null"
        [icon]="emptyIcon()"
        [message]="emptyText()"
      />
    }
    <div class="tools">
      @if (newText()) {
        <ion-button fill="outline" (click)="addItem.emit()">
          <ion-icon slot="start" name="fas-plus" aria-hidden="true" />
          {{ newText() }}
        </ion-button>
      }
      <ng-content select="[tool]" />
    </div>
    <div class="rows" [hidden]="list().isChoosing()"><ng-content /></div>
    <core-infinite-loading
      [enabled]="!hasPages() && list().loaded && !list().completed && !list().isChoosing()"
      [error]="list().hasFailed()"
      (action)="list().loadMore($event)"
    />
  `,
  styles: `
    :host {
      display: contents;
    }
    .tools {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      justify-content: space-between;
      gap: var(--space-3);

      &:empty {
        display: none;
      }
    }
    // The last one can be scrolled past the button for a new one.
    .rows {
      --row-inset: var(--space-4);

      margin-inline: var(--rows-margin, 0);
      margin-block-end: var(--space-8);
    }
  `,
  imports: [
    CoreEmptyBoxComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreListItemsComponent {
  readonly list = input.required<CoreSiteListManager>();
  readonly emptyIcon = input.required<string>();
  /** Empty where people read already why there is nothing. */
  readonly emptyText = input.required<string>();
  /** Whether people turn the pages themselves. */
  readonly hasPages = input(false, { transform: booleanAttribute });

  /** What the button for a new item says, where none floats over the rows. */
  readonly newText = input<string>();

  readonly refresh = output();
  readonly addItem = output();
}
