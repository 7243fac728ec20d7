import { Directive, OnDestroy, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSupport } from '@/services/dialogs/support';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { readRedirect } from '../helper/redirect';
import { CoreLoginHelper } from '../login-helper';

/** What the template uses. */
export const SITE_TASK_IMPORTS = [
  IonButton,
  IonButtons,
  IonContent,
  IonHeader,
  IonIcon,
  IonTitle,
  IonToolbar,
  TranslatePipe,
] as const;

/** Keys of what a screen says. */
export interface SiteTaskTexts {
  title: string;
  notice: string;
  /** The button that opens the site's page. */
  begin: string;
  whileUnderWay: string;
  /** The button for people who are done. */
  goOn: string;
  help: string;
  supportSubject: string;
}

/**
 * The base of screens that lead people to a page of their site, on which they do what it wants before it goes on. The
 * template is `site-task-page.html`.
 */
@Directive()
export abstract class SiteTaskPage implements OnInit, OnDestroy {
  abstract readonly texts: SiteTaskTexts;
  /** The site's page, such as "/user/edit.php". */
  protected abstract readonly sitePage: string;

  /** Whether the site's page was opened. */
  isUnderWay = false;
  readonly logoutLabel = CoreLoginHelper.getLogoutLabel();

  private readonly redirect = readRedirect();
  private readonly siteId = CoreSites.getCurrentSiteId();

  constructor() {
    // Whoever closes the site's page wants to go on.
    listen(CoreEvents.COMPLETE_REQUIRED_PROFILE_DATA_FINISHED, () => this.login(), this.siteId);
  }

  async ngOnInit(): Promise<void> {
    if (!this.siteId) {
      // Somebody has copied the address.
      await CoreNavigator.navigate('/login/sites', { reset: true });
    }
  }

  ngOnDestroy(): void {
    // Whoever went back without having done it is led here again when the site says no.
    CoreSites.getCurrentSite()?.forgetConditions();
  }

  openSitePage(): void {
    this.isUnderWay = true;
    CoreLoginHelper.openInAppForEdit(this.siteId, this.sitePage, undefined, true).catch((error) => {
      this.isUnderWay = false;
      void CoreDomUtils.showErrorModal(error);
    });
  }

  /** Goes on with the app. The site says so once more if something is still missing. */
  async login(): Promise<void> {
    this.isUnderWay = false;
    await CoreNavigator.navigateToSiteHome({ params: this.redirect });
  }

  /** Leaves the account. With `forceLogout`, nobody else can go on in its person's place. */
  async logout(options?: { forceLogout: boolean }): Promise<void> {
    await CoreSites.logout(options);
  }

  async showHelp(): Promise<void> {
    await CoreSupport.showHelp(
      Translate.instant(this.texts.help),
      Translate.instant(this.texts.supportSubject),
    );
  }
}
