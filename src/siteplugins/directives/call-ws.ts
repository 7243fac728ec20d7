import { booleanAttribute, Directive, input } from '@angular/core';

import { CoreToasts } from '@/services/dialogs/toasts';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitePluginsCallWSOnClickBaseDirective } from './call-ws-on-click-base';

/** Calls a function of the site at a tap; then goes back, refreshes, or only says so. */
@Directive({ selector: '[core-site-plugins-call-ws]' })
export class CoreSitePluginsCallWSDirective extends CoreSitePluginsCallWSOnClickBaseDirective {
  /** An empty text says that it is done. */
  readonly successMessage = input<string>();
  readonly goBackOnSuccess = input(false, { transform: booleanAttribute });
  readonly refreshOnSuccess = input(false, { transform: booleanAttribute });

  protected override async succeed(): Promise<void> {
    const message = this.successMessage();
    if (this.goBackOnSuccess()) {
      void CoreNavigator.leavePage(this.place);
    } else if (this.refreshOnSuccess()) {
      if (this.form()) {
        this.parentContent?.noteSent();
      }
      void this.parentContent?.refreshContent(true);
    }
    if (message !== undefined) {
      await CoreToasts.show({ message: message || Translate.instant('core.success') });
    }
  }
}
