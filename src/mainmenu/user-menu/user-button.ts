import {
  booleanAttribute,
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  inject,
  input,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreScreen } from '@/platform/screen';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import type { CoreUserTour } from '@/ui/tours/tours';
import { CoreUserTourDirective } from '@/ui/tours/user-tour';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreMainMenu } from '../main-menu';
import { accountPanelClass } from './panel-place';
import { CoreMainMenuUserMenuTourComponent } from './user-menu-tour';

/**
 * The picture of whoever is signed in, which opens the user menu. Screens that may be the first one of a main-menu tab
 * have it at the end of their header. It shows itself only there, and beside the tabs where these are at the side.
 */
@Component({
  selector: 'core-user-menu-button',
  template: `
    @if (isShown && siteInfo; as site) {
      <button
        type="button"
        aria-haspopup="dialog"
        [attr.aria-label]="'core.user.useraccount' | translate"
        [userTour]="userTour"
        (click)="openUserMenu($event)"
      >
        <core-user-avatar class="core-bar-button-image" [site]="site" [linkProfile]="false" />
      </button>
    }
  `,
  styleUrl: './user-button.scss',
  imports: [CoreUserAvatarComponent, CoreUserTourDirective, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
  // The page around it may have no reason of its own to be drawn anew when a phone is turned.
  host: { '(window:resize)': 'changes.markForCheck()' },
})
export class CoreMainMenuUserButtonComponent {
  /** Shows it on any screen. */
  readonly alwaysShow = input(false, { transform: booleanAttribute });

  protected readonly changes = inject(ChangeDetectorRef);
  protected readonly userTour: CoreUserTour = {
    id: 'user-menu',
    component: CoreMainMenuUserMenuTourComponent,
    alignment: 'start',
    side: CoreScreen.isMobile ? 'start' : 'end',
  };

  private readonly isMainScreen = !CoreNavigator.canGoBack();

  protected get isShown(): boolean {
    return this.alwaysShow() || (this.isMainScreen && CoreMainMenu.tabsPlacement === 'bottom');
  }

  protected get siteInfo() {
    return CoreSites.getCurrentSite()?.getInfo();
  }

  protected async openUserMenu(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    const { CoreMainMenuUserMenuComponent } = await import('./user-menu');
    void CoreModals.openSideModal({
      component: CoreMainMenuUserMenuComponent,
      cssClass: accountPanelClass(),
    });
  }
}
