import { ChangeDetectionStrategy, Component } from '@angular/core';

import { CoreEvents, listen } from '@/services/events/events';
import { CoreUtils } from '@/services/util/utils';
import { SITE_TASK_IMPORTS, SiteTaskPage } from '../../site-task/site-task-page';

const SITE_PAGE = '/login/change_password.php';

/** Once the password is changed, the site's page asks for none, and only has a button that leads on. */
const TELL_WHEN_CHANGED = `
  if (!document.querySelector('input[type=password]') && document.querySelector('[type=submit]')) {
    inAppBrowser.postMessage(JSON.stringify({ passwordChanged: true }));
  }`;

/** Leads people to the page of their site on which they choose the new password that it wants. */
@Component({
  selector: 'page-core-login-change-password',
  templateUrl: '../../site-task/site-task-page.html',
  styleUrl: '../../site-task/site-task-page.scss',
  imports: [SITE_TASK_IMPORTS],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreLoginChangePasswordPage extends SiteTaskPage {
  readonly texts = {
    title: 'core.login.changepassword',
    notice: 'core.login.forcepasswordchangenotice',
    begin: 'core.login.changepasswordbutton',
    whileUnderWay: 'core.login.changepasswordreconnectinstructions',
    goOn: 'core.login.reconnect',
    help: 'core.login.changepasswordhelp',
    supportSubject: 'core.login.changepasswordsupportsubject',
  };

  protected readonly sitePage = SITE_PAGE;

  constructor() {
    super();
    // Where the app can look into the site's page, it closes that as soon as the password is changed.
    listen(CoreEvents.IAB_LOAD_STOP, ({ url }) => this.lookAt(url));
    listen(CoreEvents.IAB_MESSAGE, ({ passwordChanged }) => {
      if (passwordChanged) {
        CoreUtils.closeInAppBrowser();
      }
    });
  }

  private lookAt(url: string): void {
    if (!url.includes(SITE_PAGE)) {
      return;
    }
    if (url.split(SITE_PAGE)[1].includes('return=1')) {
      CoreUtils.closeInAppBrowser();
    } else {
      void CoreUtils.getInAppBrowserInstance()?.executeScript({ code: TELL_WHEN_CHANGED });
    }
  }
}
