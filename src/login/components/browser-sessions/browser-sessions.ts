import { ChangeDetectionStrategy, Component, input, OnInit, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import {
  type BrowserSession,
  forgetBrowserSession,
  getBrowserSessions,
} from '@/services/sites/browser-sessions';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { signOutOnSite } from '../../helper/sign-out-on-site';

/**
 * Says at which sites the browser itself may still be signed in, though somebody has signed out of the app, and leads to
 * where that ends.
 */
@Component({
  selector: 'core-login-browser-sessions',
  templateUrl: './browser-sessions.html',
  styleUrl: './browser-sessions.scss',
  imports: [CoreNoticeComponent, IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  // People come back from a window in which they have signed in or out.
  host: { '(window:focus)': 'read()' },
})
export class CoreLoginBrowserSessionsComponent implements OnInit {
  /** The only site to tell about. */
  readonly siteUrl = input<string>();
  /** Whether people add an account there: the browser might bring them to that of somebody who is still signed in. */
  readonly isNewAccount = input(false);

  protected readonly sites = signal<{ siteUrl: string; name: string }[]>([]);

  /** Where the page to sign out was opened. Only people know whether they have finished there. */
  protected readonly opened = signal<string[]>([]);

  async ngOnInit(): Promise<void> {
    await this.read();
  }

  protected async read(): Promise<void> {
    const [sessions, accounts] = await Promise.all([getBrowserSessions(), CoreSites.getSites()]);
    // Whoever has only looked at the site's way to sign in isn't told to sign out.
    const isKnown = ({ siteUrl }: BrowserSession) =>
      accounts.some((account) => CoreUrl.sameDomainAndPath(account.siteUrl, siteUrl));
    this.sites.set(
      sessions
        .filter((session) => this.concerns(session) && (session.isLeft || isKnown(session)))
        .map(({ siteUrl }) => ({ siteUrl, name: CoreUrl.removeUrlParts(siteUrl, 'protocol') })),
    );
  }

  protected async signOut(siteUrl: string): Promise<void> {
    try {
      await signOutOnSite(siteUrl);
      this.opened.update((sites) => [...sites, siteUrl]);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  protected async confirm(siteUrl: string): Promise<void> {
    await forgetBrowserSession(siteUrl);
    await this.read();
  }

  private concerns({ siteUrl, isLeft }: BrowserSession): boolean {
    const shown = this.siteUrl();

    return (!shown || CoreUrl.sameDomainAndPath(siteUrl, shown)) && (isLeft || this.isNewAccount());
  }
}
