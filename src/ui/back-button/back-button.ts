import { Directive, ElementRef, inject } from '@angular/core';
import { IonBackButton } from '@ionic/angular/ion-back-button';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreInnerOutlet } from '../inner-outlet';

@Directive({ selector: 'ion-back-button' })
export class CoreBackButtonDirective {
  constructor() {
    const button = inject<ElementRef<HTMLIonBackButtonElement>>(ElementRef).nativeElement;
    const isInnerPage = !!inject(CoreInnerOutlet, { optional: true });
    if (!isInnerPage && CoreNavigator.canGoBack()) {
      // Shows the button. Where it leads is found when it is pressed.
      button.defaultHref = '/';
    }

    // Before the button itself hears of it.
    button.addEventListener('click', (event) => this.goBack(event), { capture: true });
  }

  private goBack(event: Event): void {
    event.preventDefault();
    event.stopImmediatePropagation();
    void CoreNavigator.back();
  }
}

/**
 * The header's back button, for a page's `imports` in place of `IonBackButton`. It is also there after a reload and for a
 * copied address, when no page lies below.
 */
export const CoreBackButton = [IonBackButton, CoreBackButtonDirective] as const;
