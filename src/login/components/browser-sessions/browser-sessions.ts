import { ChangeDetectionStrategy, Component, input, OnInit, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { type BrowserSession, getBrowserSessions } from '@/services/sites/browser-sessions';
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

  async ngOnInit(): Promise<void> {
    await this.read();
  }

  protected async read(): Promise<void> {
    const sessions = await getBrowserSessions();
    this.sites.set(
      sessions
        .filter((session) => this.concerns(session))
        .map(({ siteUrl }) => ({ siteUrl, name: CoreUrl.removeUrlParts(siteUrl, 'protocol') })),
    );
  }

  protected async signOut(siteUrl: string): Promise<void> {
    try {
      await signOutOnSite(siteUrl);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
    await this.read();
  }

  private concerns({ siteUrl, isLeft }: BrowserSession): boolean {
    const shown = this.siteUrl();

    return (!shown || CoreUrl.sameDomainAndPath(siteUrl, shown)) && (isLeft || this.isNewAccount());
  }
}
