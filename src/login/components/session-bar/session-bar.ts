import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  OnInit,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type { CorePasswordModalResult } from '@/ui/password/password-modal';
import { CoreLoginHelper } from '../../login-helper';

/**
 * Tells somebody who is writing that the session has ended, and lets them sign in again without leaving the page. It
 * takes no room from the page and no focus from the text.
 */
@Component({
  selector: 'core-session-bar',
  templateUrl: './session-bar.html',
  styleUrl: './session-bar.scss',
  imports: [IonIcon, TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSessionBarComponent implements OnInit {
  @ViewChild('bar') bar!: ElementRef<HTMLDialogElement>;

  site!: CoreSite;
  isReady = false;
  isBrowserSSO = false;

  private config?: CoreSitePublicConfigRecord;
  private readonly end = Promise.withResolvers<void>();
  /** Resolves when the person has signed in again, or left the account. */
  readonly closed = this.end.promise;

  constructor() {
    listen([CoreEvents.LOGIN, CoreEvents.LOGOUT], () => this.end.resolve());
  }

  async ngOnInit(): Promise<void> {
    this.config = await CoreUtils.ignoreErrors(this.site.getPublicConfig());
    this.isBrowserSSO = !!this.config && CoreLoginHelper.isSSOLoginNeeded(this.config.typeoflogin);
    this.isReady = true;
  }

  close(): void {
    this.bar.nativeElement.close();
  }

  async signIn(): Promise<void> {
    if (this.config && this.isBrowserSSO) {
      const { typeoflogin, launchurl } = this.config;
      // Should the browser close the app meanwhile, they come back to their page.
      const redirect = CoreNavigator.getRedirect();
      return CoreLoginHelper.openBrowserForSSOLogin(
        this.site.getURL(),
        typeoflogin,
        undefined,
        launchurl,
        redirect,
        this.site.id,
      );
    }

    const { CorePasswordModalComponent } = await import('@/ui/password/password-modal');
    await CoreModals.openModal({
      component: CorePasswordModalComponent,
      componentProps: {
        title: 'core.login.reconnect',
        submit: 'core.login.loginbutton',
        validator: (password: string) => this.renewSession(password),
      },
    });
  }

  private async renewSession(password: string): Promise<CorePasswordModalResult> {
    const username = this.site.infos!.username;
    try {
      const login = await CoreSites.getUserToken(this.site.getURL(), username, password);
      await CoreSites.addSite(await CoreSites.identify(login), this.site.id);
      return { password, validated: true };
    } catch (error) {
      return { password, validated: false, error: CoreDomUtils.getErrorMessage(error) };
    }
  }
}
