/*
 * Shows the name and version of the app, links to its documents, and the way to two further pages.
 * The links are put together once, in the constructor, from the app's configuration and the
 * current site, if there is one. A site that changes later doesn't alter a page that already
 * exists.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreConstants } from '@/services/constants';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreLinkDirective } from '@/ui/link/link';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';

/**
 * Used when the configuration doesn't set an address. One set to an empty text is kept, and its
 * link then disappears.
 */
const FEEDBACK_FORM = 'https://tavrek.example/feedback';
const ACCESSIBILITY_STATEMENT = 'https://tavrek.example/accessibility';

/** What the app is, and who answers for it. */
@Component({
  selector: 'page-core-app-settings-about',
  templateUrl: './about-page.html',
  styles: 'ion-footer ion-label { text-align: center }',
  imports: [
    CoreLinkDirective,
    CorePageHeaderComponent,
    IonContent,
    IonFooter,
    IonItem,
    IonLabel,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsAboutPage {
  readonly appName = CoreConstants.CONFIG.appname;
  readonly versionName = CoreConstants.CONFIG.versionname;

  /** The documents that there are, by the keys of their names. */
  readonly links: { name: string; url: string; autoLogin: boolean }[];

  constructor() {
    const { privacypolicy, a11yStatement, feedbackFormUrl, legalDisclaimer } = CoreConstants.CONFIG;
    const site = CoreSites.getCurrentSite();
    // An empty policy counts as none, hence `||` and not `??`: the site's app policy comes first,
    // then its general one, then that of the app.
    const privacyPolicy =
      site?.getStoredConfig('tool_mobile_apppolicy') ||
      site?.getStoredConfig('sitepolicy') ||
      privacypolicy;

    // Entries without an address are dropped. For feedback that happens without a site or for
    // users who aren't administrators, since `url` is then undefined or false. `flatMap` removes
    // them and also narrows `url` to a text, as the type of `links` demands.
    this.links = [
      { name: 'privacypolicy', url: privacyPolicy, autoLogin: false },
      {
        name: 'accessstatement',
        url: a11yStatement ?? ACCESSIBILITY_STATEMENT,
        autoLogin: false,
      },
      {
        name: 'helpusimprove',
        url: site?.isAdmin() && (feedbackFormUrl ?? FEEDBACK_FORM),
        autoLogin: true,
      },
      { name: 'legaldisclaimer', url: legalDisclaimer, autoLogin: false },
    ].flatMap(({ name, url, autoLogin }) =>
      url ? { name: `core.settings.${name}`, url, autoLogin } : [],
    );
  }

  openPage(page: 'licenses' | 'deviceinfo'): void {
    void CoreNavigator.navigate(page);
  }
}
