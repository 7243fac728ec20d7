import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, DestroyRef, inject, OnInit } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { confirmRemoval } from '@/login/helper/confirm-removal';
import { CoreConstants } from '@/services/constants';
import {
  CoreUserDelegate,
  CoreUserDelegateContext,
  type CoreUserProfileDisplayData,
  type CoreUserProfileEntry,
  CoreUserProfileHandlerType,
} from '@/services/delegates/user-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreSupport } from '@/services/dialogs/support';
import { CoreSiteSupportConfig } from '@/services/dialogs/support-config';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreExternalContentDirective } from '@/ui/external-content/external-content';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreEntryBadgeComponent } from '../entry-badge';
import { accountPanelClass } from './panel-place';

/** Most entries are known at once. Nobody waits longer for one that has to ask the site. */
const PATIENCE = 300;

/** The panel with all that concerns the person who is signed in: their site, profile, preferences and accounts. */
@Component({
  selector: 'core-main-menu-user-menu',
  templateUrl: './user-menu.html',
  styleUrl: './user-menu.scss',
  imports: [
    CoreEntryBadgeComponent,
    CoreExternalContentDirective,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonTitle,
    IonToolbar,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreMainMenuUserMenuComponent implements OnInit {
  private readonly site = CoreSites.getRequiredCurrentSite();
  private readonly destroyRef = inject(DestroyRef);

  readonly siteInfo = this.site.getInfo();
  readonly siteUrl = this.site.getURL();
  readonly displaySiteUrl = this.site.shouldDisplayInformativeLinks();
  readonly displaySwitchAccount = !this.site.isFeatureDisabled('NoDelegate_SwitchAccount');
  readonly displayContactSupport = new CoreSiteSupportConfig(this.site).canContactSupport();
  readonly removeAccountOnLogout = !!CoreConstants.CONFIG.removeaccountonlogout;

  siteName = '';
  siteLogo?: string;
  siteLogoLoaded = false;
  handlers: CoreUserProfileDisplayData[] = [];
  accountHandlers: CoreUserProfileDisplayData[] = [];
  handlersLoaded = false;

  private user?: CoreUserProfileRecord;

  ngOnInit(): void {
    void this.site.getSiteName().then((name) => (this.siteName = name));
    void this.loadSiteLogo();
    void this.loadHandlers();
    setTimeout(() => (this.handlersLoaded = true), PATIENCE);
  }

  async close(): Promise<void> {
    await UiModals.dismiss();
  }

  async openUserProfile(): Promise<void> {
    await this.close();
    await CoreNavigator.navigateToSitePath('user/about', {
      params: { userId: this.site.getUserId() },
    });
  }

  async openPreferences(): Promise<void> {
    await this.close();
    await CoreNavigator.navigateToSitePath('preferences');
  }

  async handlerClicked(event: Event, handler: CoreUserProfileDisplayData): Promise<void> {
    await this.close();
    handler.action(event, this.user!, CoreUserDelegateContext.USER_MENU);
  }

  async contactSupport(): Promise<void> {
    await this.close();
    await CoreSupport.contact();
  }

  async switchAccounts(): Promise<void> {
    if (!(await this.mayLeave())) {
      return;
    }
    const menu = await UiModals.getTop();
    const { CoreLoginSitesModalComponent } =
      await import('@/login/components/sites-modal/sites-modal');
    const isChosen = await CoreModals.openSideModal({
      component: CoreLoginSitesModalComponent,
      cssClass: accountPanelClass(),
    });
    if (menu && isChosen) {
      await UiModals.dismiss(undefined, undefined, menu.id);
    }
  }

  async logout(): Promise<void> {
    if (!(await this.mayLeave())) {
      return;
    }
    // Where logging out takes the account away, people are asked first.
    if (
      this.removeAccountOnLogout &&
      !(await CoreUtils.promiseWorks(confirmRemoval(this.site.getId())))
    ) {
      return;
    }
    await this.close();
    await CoreSites.logout({ forceLogout: true, removeAccount: this.removeAccountOnLogout });
  }

  private async loadSiteLogo(): Promise<void> {
    const config = this.site.forcesLocalLogo()
      ? undefined
      : await CoreUtils.ignoreErrors(this.site.getPublicConfig());
    this.siteLogo = this.site.getLogoUrl(config);
    this.siteLogoLoaded = true;
  }

  private async loadHandlers(): Promise<void> {
    const id = this.site.getUserId();
    const user = await CoreUser.getProfile(id, undefined, true).catch(() => ({
      id,
      fullname: this.siteInfo?.fullname ?? '',
    }));
    this.user = user;

    CoreUserDelegate.getProfileHandlersFor(user, CoreUserDelegateContext.USER_MENU)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe((entries) => {
        this.handlers = dataOf(entries, CoreUserProfileHandlerType.LIST_ITEM);
        this.accountHandlers = dataOf(entries, CoreUserProfileHandlerType.LIST_ACCOUNT_ITEM);
        this.handlersLoaded ||= CoreUserDelegate.areHandlersLoaded(
          id,
          CoreUserDelegateContext.USER_MENU,
        );
      });
  }

  /** The page behind the menu may hold unsaved input, and it can't ask about it from there. */
  private async mayLeave(): Promise<boolean> {
    if (!CoreNavigator.currentRouteCanBlockLeave()) {
      return true;
    }
    await CoreDomUtils.showAlert(undefined, Translate.instant('core.cannotlogoutpageblocks'));

    return false;
  }
}

function dataOf(
  entries: CoreUserProfileEntry[],
  type: CoreUserProfileHandlerType,
): CoreUserProfileDisplayData[] {
  return entries.filter((entry) => entry.type === type).map(({ data }) => data);
}
