import { ChangeDetectionStrategy, Component, Input, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreSites } from '@/services/sites/sites';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import { CoreLoadingComponent } from '../loading/loading';
import { CoreSitesListComponent, type CoreSitesListAccounts } from '../sites-list/sites-list';

/** The accounts that can open a link. Closes with the id of the chosen one; `CoreContentLinksHelper` opens it. */
@Component({
  selector: 'core-content-links-choose-site-modal',
  templateUrl: './choose-site-modal.html',
  styleUrl: './choose-site-modal.scss',
  imports: [
    CoreLoadingComponent,
    CoreSitesListComponent,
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
export class CoreContentLinksChooseSiteModalComponent implements OnInit {
  // The kit sets these fields itself, so they can't be signals.
  @Input({ required: true }) url!: string;
  @Input({ required: true }) siteIds!: string[];

  accounts?: CoreSitesListAccounts<CoreStoredSiteEntry>;
  /** The link, unless it belongs to a site whose address people don't need to know. */
  shownUrl = '';

  async ngOnInit(): Promise<void> {
    const sites = await CoreSites.getSites(this.siteIds);
    const groups = Map.groupBy(sites, ({ siteUrl }) => siteUrl);
    this.accounts = { sameSite: [], otherSites: [...groups.values()] };

    const site = CoreSitesFactory.makeUnauthenticatedSite(sites[0].siteUrl);
    this.shownUrl = site.shouldDisplayInformativeLinks() ? this.url : '';
  }

  protected async close(siteId?: string): Promise<void> {
    await UiModals.dismiss(siteId);
  }
}
