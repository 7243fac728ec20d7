import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  input,
  output,
  viewChild,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import type { CorePagedListManager } from '@/services/lists/paged-list-manager';
import { CoreFabComponent } from '../fab/fab';
import { CoreSplitViewComponent } from '../split-view/split-view';

/** The content of a page with a list: pulling to refresh, the button for a new item, and the chosen item beside all that. */
@Component({
  selector: 'core-list-frame',
  template: `
    <core-split-view [empty]="list().empty">
      <ion-content>
        <ion-refresher
          slot="fixed"
          [disabled]="!canRefresh()"
          (ionRefresh)="refresh.emit($event.target)"
        >
          <ion-refresher-content [pullingText]="'core.pulltorefresh' | translate" />
        </ion-refresher>
        <ng-content />
        @if (newText() && !isWide) {
          <core-fab slot="fixed">
            <ion-fab-button [attr.aria-label]="newText()" (click)="addItem.emit()">
              <ion-icon name="fas-plus" aria-hidden="true" />
            </ion-fab-button>
          </core-fab>
        }
      </ion-content>
    </core-split-view>
  `,
  styles: `
    :host {
      display: contents;
    }
    // Inside the contents of a course, there is no other room for two columns that scroll by themselves.
    :host(.fills-page) core-split-view {
      position: absolute;
      inset: 0;
      height: auto;
    }
  `,
  imports: [
    CoreFabComponent,
    CoreSplitViewComponent,
    IonContent,
    IonFabButton,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreListFrameComponent {
  readonly list = input.required<CorePagedListManager>();
  readonly canRefresh = input(true);
  /** What the floating button for a new item says; nothing while people can't add any. Columns have it above their rows. */
  readonly newText = input<string>();

  readonly refresh = output<HTMLIonRefresherElement>();
  readonly addItem = output();

  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  /** Whether the list is a column, where a floating button would cover the ends of its rows. */
  get isWide(): boolean {
    return this.splitView().isWide;
  }

  constructor() {
    afterNextRender(() => this.list().watchSplitViewOutlet(this.splitView()));
  }
}
