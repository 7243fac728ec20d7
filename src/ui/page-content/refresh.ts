import {
  ChangeDetectionStrategy,
  Component,
  effect,
  ElementRef,
  inject,
  input,
} from '@angular/core';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { defineCustomElement } from '@ionic/core/components/ion-refresher.js';
import { TranslatePipe } from '@ngx-translate/core';

defineCustomElement();

/** What can be read anew. */
export interface CoreRefreshable {
  isLoading(): boolean;
  refresh(refresher?: HTMLIonRefresherElement): Promise<unknown>;
}

/** Pulling the page down reads its content anew: `<ion-refresher slot="fixed" [coreRefresh]="badge" />`. */
@Component({
  selector: 'ion-refresher[coreRefresh]',
  template: `<ion-refresher-content [pullingText]="'core.pulltorefresh' | translate" />`,
  imports: [IonRefresherContent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(ionRefresh)': 'coreRefresh().refresh(element)' },
})
export class CoreRefreshComponent {
  /** What `pageContent` has made, or a page that does more with a refresh. */
  readonly coreRefresh = input.required<CoreRefreshable>();

  protected readonly element =
    inject<ElementRef<HTMLIonRefresherElement>>(ElementRef).nativeElement;

  constructor() {
    effect(() => {
      this.element.disabled = this.coreRefresh().isLoading();
    });
  }
}
