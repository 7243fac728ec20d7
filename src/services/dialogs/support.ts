import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreError, type CoreSupportConfig } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { redact } from '@/services/util/redact';
import { CoreUtils } from '@/services/util/utils';
import { CoreDomUtils } from './dom-utils';
import { CoreSiteSupportConfig } from './support-config';

/** Leads people to those who run their site. */
@Injectable({ providedIn: 'root' })
export class CoreSupportProvider {
  /** Opens the way to the site's support, the current site's by default, with subject and message filled in. */
  async contact(
    options: { supportConfig?: CoreSupportConfig; subject?: string; message?: string } = {},
  ): Promise<void> {
    const supportConfig = options.supportConfig ?? this.currentConfig;
    const { supportemail, supportpage } = supportConfig?.getContact() ?? {};
    const subject = options.subject;
    const message = options.message && redact(options.message);

    if (supportemail) {
      await this.open(`mailto:${supportemail}`, { subject, body: message });
    } else if (supportpage) {
      await this.open(supportpage, { subject, message });
    } else {
      throw new CoreError(Translate.instant('core.errornosupport'));
    }
  }

  /** Shows a help text and, where the site's support can be reached, a button that does so. */
  async showHelp(
    helpText: string,
    supportSubject: string,
    supportConfig: CoreSupportConfig | undefined = this.currentConfig,
  ): Promise<void> {
    const contact = {
      text: Translate.instant('core.contactsupport'),
      handler: () => this.contact({ supportConfig, subject: supportSubject }),
    };

    await CoreDomUtils.showAlertWithOptions({
      header: Translate.instant('core.help'),
      message: helpText,
      buttons: [
        { text: Translate.instant('core.close'), role: 'cancel' },
        ...(supportConfig?.canContactSupport() ? [contact] : []),
      ],
    });
  }

  private get currentConfig(): CoreSupportConfig | undefined {
    const site = CoreSites.getCurrentSite();

    return site && new CoreSiteSupportConfig(site);
  }

  private async open(url: string, params: Record<string, unknown>): Promise<void> {
    await CoreUtils.openInBrowser(CoreUrl.addParamsToUrl(url, params), {
      showBrowserWarning: false,
    });
  }
}

export const CoreSupport = makeSingleton(CoreSupportProvider);
