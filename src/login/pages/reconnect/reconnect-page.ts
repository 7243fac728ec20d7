import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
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
import { CoreSiteSupportConfig } from '@/services/dialogs/support-config';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreRedirectData } from '@/services/sites/redirect';
import type { CoreSite } from '@/services/sites/site';
import type { CoreSiteCheck } from '@/services/sites/site-check';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreSignInComponent, type SignIn } from '../../components/sign-in/sign-in';
import { CoreLoginSiteBoxComponent } from '../../components/site-box/site-box';
import { readRedirect } from '../../helper/redirect';
import { CoreLoginHelper } from '../../login-helper';

/** In milliseconds. */
const PATIENCE = 5000;

/** Lets somebody whose session has ended sign in again, and takes them back to where they were. */
@Component({
  selector: 'page-core-login-reconnect',
  templateUrl: './reconnect-page.html',
  styleUrls: ['../../login-screen.scss', './reconnect-page.scss'],
  imports: [
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreLoginSiteBoxComponent,
    CoreSignInComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginReconnectPage implements OnInit {
  showLoading = true;
  site?: CoreSite;
  /** Where people sign in: the site itself, or its new address if it has moved. */
  place?: CoreUnauthenticatedSite;
  siteConfig?: CoreSitePublicConfigRecord;
  supportConfig?: CoreSiteSupportConfig;
  redirectData?: CoreRedirectData;
  siteName = '';
  /** The account as lists show it. */
  siteInfo?: CoreStoredSiteEntry;
  /** Where the configuration names the sites, people know theirs by its logo. */
  showUserAvatar = false;

  private siteId = '';
  private isEscaping = false;

  async ngOnInit(): Promise<void> {
    try {
      await this.start();
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
      await this.cancel();
    }
    this.showLoading = false;
  }

  /** Leaves without signing in. */
  async cancel(): Promise<void> {
    if (CoreSites.isCurrentSite(this.siteId)) {
      await CoreSites.logout();
    } else {
      await CoreNavigator.navigate('/login/sites', { reset: true });
    }
  }

  async showHelp(): Promise<void> {
    await CoreSupport.showHelp(
      Translate.instant('core.login.reconnecthelp'),
      Translate.instant('core.login.reconnectsupportsubject'),
      this.supportConfig,
    );
  }

  keyDown(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.isEscaping = true;
  }

  /** A key that was pressed elsewhere has closed a dialog, and means no more than that. */
  async keyUp(): Promise<void> {
    if (this.isEscaping) {
      this.isEscaping = false;
      await this.cancel();
    }
  }

  readonly enter: SignIn = async (login) => {
    await CoreSites.addSite(await CoreSites.identify(login), this.siteId);
  };

  private async start(): Promise<void> {
    this.siteId = CoreNavigator.getRequiredRouteParam('siteId');
    this.redirectData = readRedirect();

    const site = await CoreSites.getSite(this.siteId);
    if (!site.infos) {
      throw new CoreError(Translate.instant('core.login.errorloadsite'));
    }
    [this.siteInfo] = await CoreSites.getSites([site.id]);
    this.supportConfig = new CoreSiteSupportConfig(site);
    this.siteName = await site.getSiteName();
    this.showUserAvatar = !(await CoreLoginHelper.getAvailableSites()).length;
    const [moved, config] = await Promise.all([findMove(site), readConfig(site)]);
    this.siteConfig = moved?.config ?? config;
    await CoreSites.checkApplication(this.siteConfig);
    this.place = moved
      ? CoreSitesFactory.makeUnauthenticatedSite(moved.siteUrl, moved.config)
      : site;
    this.site = site;
  }
}

/** The stored one says how people sign in while the site refuses to tell, or takes its time. */
function readConfig(site: CoreSite): Promise<CoreSitePublicConfigRecord | undefined> {
  const { SERVER_FIRST, CACHE_FIRST } = CoreSitesReadingStrategy;
  const read = (readingStrategy: CoreSitesReadingStrategy) =>
    CoreUtils.timeoutPromise(site.getPublicConfig({ readingStrategy }), PATIENCE);

  return CoreUtils.ignoreErrors(read(SERVER_FIRST).catch(() => read(CACHE_FIRST)));
}

/** A site tells at once that it has moved. Nobody waits for one that doesn't answer. */
function findMove(site: CoreSite): Promise<CoreSiteCheck | undefined> {
  const move = CoreSites.findMovedSite(site.getURL());

  return CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(move, PATIENCE));
}
