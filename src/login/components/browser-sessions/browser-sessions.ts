import { ChangeDetectionStrategy, Component, computed, input, OnInit, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents, listen } from '@/services/events/events';
import {
  type BrowserSession,
  forgetBrowserSession,
  getBrowserSessions,
} from '@/services/sites/browser-sessions';
import { CoreUrl } from '@/services/text/url';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { signOutOnSite } from '../../helper/sign-out-on-site';

/**
 * Says at which sites the browser itself may still be signed in as somebody who has left the app, and leads to where that
 * ends. It stays until people say that they have signed out there, or the one it belongs to is back in the app.
 */
@Component({
  selector: 'core-login-browser-sessions',
  templateUrl: './browser-sessions.html',
  styleUrl: './browser-sessions.scss',
  imports: [CoreNoticeComponent, IonButton, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
  // People come back from a window in which they have signed in.
  host: { '(window:focus)': 'read()' },
})
export class CoreLoginBrowserSessionsComponent implements OnInit {
  /** The only site to tell about. */
  readonly siteUrl = input<string>();
  /** The account that somebody signs in to again. They know that the browser may know them. */
  readonly siteId = input<string>();
  /** Whether the browser signs people in here: it would bring them to the account of whomever it knows. */
  readonly signsIn = input(false);

  private readonly sessions = signal<BrowserSession[]>([]);

  protected readonly sites = computed(() =>
    this.sessions()
      .filter((session) => this.concerns(session))
      .map(({ siteUrl }) => ({ siteUrl, name: CoreUrl.removeUrlParts(siteUrl, 'protocol') })),
  );

  constructor() {
    // Lists of accounts stay open when one is removed.
    listen(CoreEvents.SITE_DELETED, () => this.read());
  }

  async ngOnInit(): Promise<void> {
    await this.read();
  }

  protected async read(): Promise<void> {
    this.sessions.set(await getBrowserSessions());
  }

  protected async signOut(siteUrl: string): Promise<void> {
    try {
      await signOutOnSite(siteUrl);
    } catch (error) {
      await CoreDomUtils.showErrorModal(error);
    }
  }

  protected async forget(siteUrl: string): Promise<void> {
    await forgetBrowserSession(siteUrl);
    await this.read();
  }

  private concerns({ siteUrl, siteId, isLeft }: BrowserSession): boolean {
    const shown = this.siteUrl();
    const isOwn = !!siteId && siteId === this.siteId();

    return (
      (!shown || CoreUrl.sameDomainAndPath(siteUrl, shown)) &&
      !isOwn &&
      (isLeft || (this.signsIn() && !!siteId))
    );
  }
}
