import {
  ChangeDetectionStrategy,
  ChangeDetectorRef,
  Component,
  inject,
  input,
  OnInit,
  output,
} from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import type { CoreStoredSiteEntry } from '@/services/sites/stored-sites';
import { CoreFilter } from '@/services/text/filter';
import { CoreUtils } from '@/services/util/utils';

/** Chooses one of the accounts on this device. */
@Component({
  selector: 'core-site-picker',
  template: `
    @if (sites.length) {
      <ion-item>
        <ion-select
          interface="popover"
          [label]="'core.site' | translate"
          [interfaceOptions]="{ alignment: 'end', arrow: false, size: 'auto' }"
          [value]="selectedSite"
          (ionChange)="select($event.detail.value)"
        >
          @for (site of sites; track site.id) {
            <ion-select-option [value]="site.id">
              {{ site.fullNameAndSiteName }}
              @if (site.loggedOut) {
                · {{ 'core.signedout' | translate }}
              }
            </ion-select-option>
          }
        </ion-select>
      </ion-item>
    }
  `,
  // Often only the end of the site's name tells two accounts of one person apart.
  styles: `
    ion-select::part(text) {
      white-space: normal;
      padding-block: var(--space-2);
    }
  `,
  imports: [IonItem, IonSelect, IonSelectOption, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitePickerComponent implements OnInit {
  /** The account chosen at first; the current one when absent. */
  readonly initialSite = input<string>();
  readonly siteSelected = output<string>();

  private readonly changes = inject(ChangeDetectorRef);
  protected selectedSite = '';
  protected sites: { id: string; fullNameAndSiteName: string; loggedOut: boolean }[] = [];

  async ngOnInit(): Promise<void> {
    this.selectedSite = this.initialSite() || CoreSites.getCurrentSiteId();
    const sites = await CoreUtils.ignoreErrors(CoreSites.getSites(), []);
    if (!this.selectedSite && sites.length) {
      this.select(sites[0].id);
    }

    this.sites = await Promise.all(
      sites.map(async (site) => ({
        id: site.id,
        fullNameAndSiteName: await nameOf(site),
        loggedOut: site.loggedOut,
      })),
    );
    this.changes.markForCheck();
  }

  protected select(siteId: string): void {
    this.selectedSite = siteId;
    this.siteSelected.emit(siteId);
  }
}

async function nameOf({ id, fullname, siteName = '' }: CoreStoredSiteEntry): Promise<string> {
  const options = { clean: true, singleLine: true, filter: false };
  const sitename = await CoreUtils.ignoreErrors(
    CoreFilter.formatText(siteName, options, [], id),
    siteName,
  );

  return Translate.instant('core.fullnameandsitename', { fullname, sitename });
}
