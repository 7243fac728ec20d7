import { afterNextRender, Directive, input } from '@angular/core';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { Translate } from '@/services/lang/translate';
import { onByDefault } from '@/ui/flag-input';
import { CoreSitePluginsCallWSBaseDirective } from './call-ws-base';

/** The base of the directives that call a function of the site at a tap. */
@Directive({ host: { '(click)': 'onTap($event)' } })
export abstract class CoreSitePluginsCallWSOnClickBaseDirective extends CoreSitePluginsCallWSBaseDirective {
  /** Asked before. An empty text asks whether somebody is sure. */
  readonly confirmMessage = input<string>();
  readonly showError = input(true, { transform: onByDefault });

  private isBusy = false;

  constructor() {
    super();
    afterNextRender(() => this.listenForEnter());
  }

  protected async onTap(event: Event): Promise<void> {
    event.preventDefault();
    event.stopPropagation();
    // A second tap can come before anything covers the page.
    if (this.isBusy) {
      return;
    }

    this.isBusy = true;
    try {
      if (await this.isConfirmed()) {
        await this.callAndWait();
      }
    } finally {
      this.isBusy = false;
    }
  }

  /** Enter in a field of the form does what its first button does, as in other forms. */
  private listenForEnter(): void {
    const name = this.form();
    const form = name && this.findForm(name);
    if (!form) {
      return;
    }
    form.addEventListener('keydown', (event) => {
      const isMeant =
        event.key === 'Enter' && !event.isComposing && event.target instanceof HTMLInputElement;
      if (isMeant && !event.defaultPrevented && this.element.isConnected) {
        event.preventDefault();
        // The kit's buttons can be clicked by scripts while they are off.
        if (!this.element.matches('[disabled]')) {
          this.element.click();
        }
      }
    });
  }

  private async isConfirmed(): Promise<boolean> {
    const message = this.confirmMessage();

    return (
      message === undefined ||
      CoreDomUtils.showConfirm(message || Translate.instant('core.areyousure')).then(
        () => true,
        () => false,
      )
    );
  }

  private async callAndWait(): Promise<void> {
    const loading = await CoreLoadings.show();
    try {
      await this.callWS();
    } catch (error) {
      if (this.showError()) {
        const details = CoreErrorHelper.getErrorMessageFromError(error) ?? 'Unknown error';
        void CoreDomUtils.showErrorModalDefault(
          error,
          Translate.instant('core.serverconnection', { details }),
        );
      }
    } finally {
      await loading.dismiss();
    }
  }
}
