import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  contentChild,
  input,
  output,
  TemplateRef,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSitesFactory } from '@/services/sites/sites-factory';
import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import { CoreFormatTextComponent } from '../format-text/format-text';
import { CoreUserAvatarComponent } from '../user/user-avatar';

/** The accounts on this device, as the login helper groups them. */
export interface CoreSitesListAccounts<Site extends CoreStoredSiteEntry> {
  currentSite?: Site;
  sameSite: Site[];
  otherSites: Site[][];
}

/**
 * The accounts on this device, by site, and who is still signed in. The screen may show something else of each, with the
 * account as `site` (`<ng-template #siteLabel let-site="site">`), and add buttons at the end (`#siteItem`).
 */
@Component({
  selector: 'core-sites-list',
  templateUrl: './sites-list.html',
  styleUrl: './sites-list.scss',
  imports: [
    CoreFormatTextComponent,
    CoreUserAvatarComponent,
    IonIcon,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitesListComponent<Site extends CoreStoredSiteEntry> {
  readonly accountsList = input.required<CoreSitesListAccounts<Site>>();
  /** Whether accounts can be chosen. */
  readonly sitesClickable = input(false, { transform: booleanAttribute });
  // eslint-disable-next-line @angular-eslint/no-output-on-prefix
  readonly onSiteClicked = output<Site>();

  protected readonly siteLabel = contentChild<TemplateRef<{ site: Site }>>('siteLabel');
  protected readonly siteItem = contentChild<TemplateRef<{ site: Site }>>('siteItem');

  protected get groups(): Site[][] {
    const { currentSite, sameSite, otherSites } = this.accountsList();
    const first = currentSite ? [currentSite, ...sameSite] : sameSite;

    return [first, ...otherSites].filter((group) => group.length);
  }

  /** The address, unless the site is one whose address people don't need to know. */
  protected addressOf({ siteUrl, siteUrlWithoutProtocol }: Site): string {
    return CoreSitesFactory.makeUnauthenticatedSite(siteUrl).shouldDisplayInformativeLinks()
      ? siteUrlWithoutProtocol
      : '';
  }
}
