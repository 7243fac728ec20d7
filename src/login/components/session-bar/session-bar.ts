import {
  ChangeDetectionStrategy,
  Component,
  ElementRef,
  OnDestroy,
  OnInit,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents } from '@/services/events/events';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type { CorePasswordModalResult } from '@/ui/password/password-modal';
import { TypeOfLogin } from '../../constants';

/**
 * Tells somebody who is writing that the session has ended, and lets them sign in again without leaving the page. It
 * takes no room from the page and no focus from the text.
 */
@Component({
  selector: 'core-session-bar',
  templateUrl: './session-bar.html',
  styleUrl: './session-bar.scss',
  imports: [TranslatePipe],
  encapsulation: ViewEncapsulation.None,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSessionBarComponent implements OnInit, OnDestroy {
  @ViewChild('bar') bar!: ElementRef<HTMLDialogElement>;

  site!: CoreSite;
  /** Sites where people sign in with their browser have no use for a password. */
  takesPassword = false;

  private readonly end = Promise.withResolvers<void>();
  /** Resolves when the person has signed in again, or left the account. */
  readonly closed = this.end.promise;
  private readonly observer = CoreEvents.onMultiple([CoreEvents.LOGIN, CoreEvents.LOGOUT], () =>
    this.end.resolve(),
  );

  async ngOnInit(): Promise<void> {
    const config = await CoreUtils.ignoreErrors(this.site.getPublicConfig());
    this.takesPassword = config?.typeoflogin === TypeOfLogin.APP;
  }

  ngOnDestroy(): void {
    this.observer.off();
  }

  close(): void {
    this.bar.nativeElement.close();
  }

  async signIn(): Promise<void> {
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
      const { siteUrl, token, privateToken } = await CoreSites.getUserToken(
        this.site.getURL(),
        username,
        password,
      );
      await CoreSites.updateSiteToken(siteUrl, username, token, privateToken);
      return { password, validated: true };
    } catch (error) {
      return { password, validated: false, error: CoreDomUtils.getErrorMessage(error) };
    }
  }
}
