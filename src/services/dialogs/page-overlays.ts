import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { filter, take } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import { CoreNavigator } from '@/services/navigation/navigator';

type Overlay = HTMLIonModalElement | HTMLIonPopoverElement;

/** Modals and popovers belong to the page on which they were opened. */
@Injectable({ providedIn: 'root' })
export class PageOverlaysProvider {
  private readonly router = inject(Router);

  /** Shows the overlay until it closes or, unless it stays, another page opens. */
  async present(overlay: Overlay, staysOnNavigation = false): Promise<void> {
    // A page may open something before the navigation that leads to it has ended.
    const ownNavigation = this.currentNavigation;
    const isAnother = () => this.currentNavigation !== ownNavigation;
    const leaving = CoreNavigator.pageChanges
      .pipe(filter(isAnother), take(1))
      .subscribe(() => staysOnNavigation || overlay.dismiss(undefined, 'navigation'));
    void overlay.onDidDismiss().then(() => leaving.unsubscribe());

    try {
      await overlay.present();
    } catch (error) {
      // A component that failed to start would leave its backdrop over the screen.
      leaving.unsubscribe();
      overlay.remove();
      throw error;
    }
  }

  private get currentNavigation(): number | undefined {
    return this.router.currentNavigation()?.id;
  }
}

export const PageOverlays = makeSingleton(PageOverlaysProvider);
