import { ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreSitesFactory } from '@/services/sites/sites-factory';
import type { CoreLoginSiteInfo } from '../../site-listing';

/** An address that was typed and not found by searching. */
export type EnteredSite = Pick<CoreLoginSiteInfo, 'url' | 'noProtocolUrl'>;

/** Sites to choose from. The address that somebody is typing comes first. */
@Component({
  selector: 'core-login-site-choices',
  templateUrl: './site-choices.html',
  styleUrl: './site-choices.scss',
  imports: [IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginSiteChoicesComponent {
  readonly sites = input.required<CoreLoginSiteInfo[]>();
  readonly enteredSiteUrl = input<EnteredSite>();
  /** While others are looked for, those shown can't be chosen: they might change under the finger. */
  readonly isWaiting = input(false);
  readonly displayImage = input(true);
  /** Emits the address of the chosen one. */
  readonly choose = output<string>();

  /** Some sites have an address that people don't need to know. */
  displaySiteUrl(url: string): boolean {
    return CoreSitesFactory.makeUnauthenticatedSite(url).shouldDisplayInformativeLinks();
  }
}
