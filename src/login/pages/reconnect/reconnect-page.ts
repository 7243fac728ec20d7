import { ChangeDetectionStrategy, Component, DestroyRef, inject, OnInit } from '@angular/core';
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
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreSignInComponent, type SignIn } from '../../components/sign-in/sign-in';
import { CoreLoginSiteBoxComponent } from '../../components/site-box/site-box';
import { readRedirect } from '../../helper/redirect';
import { CoreLoginHelper } from '../../login-helper';

/** How many milliseconds the form waits for the ways to sign in that the site has now. Then it shows those of the last time. */
const A_MOMENT = 700;
/** The same where those of the last time aren't known. */
const PATIENCE = 2000;

/** Lets somebody whose session has ended sign in again, and takes them back to where they were. */
@Component({
  selector: 'page-core-login-reconnect',
  templateUrl: './reconnect-page.html',
  styleUrls: ['../../login-screen.scss', './reconnect-page.scss'],
  imports: [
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

  private readonly destroyRef = inject(DestroyRef);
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
    this.place = site;
    await waitAtMost(A_MOMENT, this.askSite(site));
    this.siteConfig ??= await waitAtMost(
      PATIENCE,
      site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST }),
    );
    this.site = site;
  }

  /** Finds out how people sign in by now, and where. They may have begun to, if the site takes its time. */
  private async askSite(site: CoreSite): Promise<void> {
    const [moved, stored] = await Promise.all([
      CoreSites.findMovedSite(site.getURL()),
      CoreUtils.ignoreErrors(
        site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST }),
      ),
    ]);
    const config = moved?.config ?? stored;
    const isAccepted = await CoreUtils.promiseWorks(CoreSites.checkApplication(config));
    if (this.destroyRef.destroyed) {
      return;
    }
    if (!isAccepted) {
      return this.cancel();
    }
    if (moved) {
      this.place = CoreSitesFactory.makeUnauthenticatedSite(moved.siteUrl, moved.config);
    }
    this.siteConfig = config ?? this.siteConfig;
  }
}

/** Goes on without the answer when it takes longer, or fails. */
function waitAtMost<Answer>(time: number, answer: Promise<Answer>): Promise<Answer | undefined> {
  return CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(answer, time));
}
