/*
 * Lists the licences of the packages in the app and narrows them by a search text. The full list
 * is read once, when the page starts, and kept apart from the one shown, which is worked out anew
 * after reading and after each change of the text.
 */
import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreLogger } from '@/services/util/logger';
import { CoreSearchbarNamesDirective } from '@/ui/directives/searchbar-names';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { type CoreLicenseEntry, filterLicenses, licensesUrl, readLicenses } from './licenses';

/** The packages of other people that the app is made of. */
@Component({
  selector: 'page-core-app-settings-licenses',
  templateUrl: './licenses-page.html',
  styleUrl: './licenses-page.scss',
  imports: [
    CoreLinkDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSearchbarNamesDirective,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonSearchbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsLicensesPage implements OnInit {
  readonly licensesUrl = licensesUrl();
  /**
   * Becomes true after a failure too, so it means that reading has ended; `error` tells how.
   */
  loaded = false;
  error = false;
  licenses: CoreLicenseEntry[] = [];
  textFilter = '';

  private allLicenses: CoreLicenseEntry[] = [];

  async ngOnInit(): Promise<void> {
    try {
      this.allLicenses = await readLicenses();
      // Uses the text as it is now, so what was typed during reading already counts.
      this.filterLicenses();
    } catch (error) {
      CoreLogger.getInstance('CoreSettingsLicensesPage').warn('No licences', error);
      this.error = true;
    } finally {
      this.loaded = true;
    }
  }

  filterChanged({ value }: { value?: string | null }): void {
    // The search bar may send null or nothing, which means no filter.
    this.textFilter = value ?? '';
    this.filterLicenses();
  }

  private filterLicenses(): void {
    // Starts from the full list, so a shorter text brings entries back. The bare name is the
    // imported function, not this method.
    this.licenses = filterLicenses(this.allLicenses, this.textFilter);
  }
}
