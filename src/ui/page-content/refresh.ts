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

import type { CorePageContent } from './page-content';

defineCustomElement();

/** Pulling the page down reads its content anew: `<ion-refresher slot="fixed" [coreRefresh]="badge" />`. */
@Component({
  selector: 'ion-refresher[coreRefresh]',
  template: `<ion-refresher-content [pullingText]="'core.pulltorefresh' | translate" />`,
  imports: [IonRefresherContent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '(ionRefresh)': 'coreRefresh().refresh(element)' },
})
export class CoreRefreshComponent {
  readonly coreRefresh = input.required<Pick<CorePageContent<unknown>, 'refresh' | 'isLoading'>>();

  protected readonly element =
    inject<ElementRef<HTMLIonRefresherElement>>(ElementRef).nativeElement;

  constructor() {
    effect(() => {
      this.element.disabled = this.coreRefresh().isLoading();
    });
  }
}
