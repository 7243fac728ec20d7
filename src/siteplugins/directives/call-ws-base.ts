/* eslint-disable @angular-eslint/no-output-on-prefix -- Markup of plug-ins knows the outputs by these names. */
import { Directive, input, output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { CoreSites } from '@/services/sites/sites';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import {
  CoreSitePlugins,
  type CoreSitePluginsArgs,
  type CoreSitePluginsOtherDataChoice,
  type CoreSitePluginsPreSets,
} from '../siteplugins';
import { CoreSitePluginsBaseDirective } from './base';

/** The base of the directives that call a function of the site. */
@Directive()
export abstract class CoreSitePluginsCallWSBaseDirective extends CoreSitePluginsBaseDirective {
  /** The site's function. */
  readonly name = input.required<string>();
  readonly params = input<CoreSitePluginsArgs>();
  readonly preSets = input<CoreSitePluginsPreSets>();
  readonly useOtherDataForWS = input<CoreSitePluginsOtherDataChoice>();
  /** The name of a form whose fields go along. */
  readonly form = input<string>();

  readonly onSuccess = output<unknown>();
  readonly onError = output<unknown>();
  readonly onDone = output<void>();

  private readonly siteId = CoreSites.getCurrentSiteId();

  constructor() {
    super();
    this.parentContent?.invalidateObservable.pipe(takeUntilDestroyed()).subscribe(() => {
      void CoreUtils.ignoreErrors(
        CoreSitePlugins.invalidateCallWS(this.name(), this.getParamsForWS(), this.getPreSets()),
      );
    });
  }

  async callWS(): Promise<void> {
    try {
      const name = this.name();
      const answer = await CoreSitePlugins.callWS(name, this.getParamsForWS(), this.getPreSets());
      this.onSuccess.emit(answer);
      this.parentContent?.siteCalled.emit();
      void this.succeed(answer);
    } catch (error) {
      this.onError.emit(error);
      CoreLogger.getInstance('CoreSitePluginsCallWS').error(
        `Error calling WS ${this.name()}`,
        error,
      );
      throw error;
    } finally {
      this.onDone.emit();
    }
  }

  getParamsForWS(): CoreSitePluginsArgs {
    return this.gather(this.params(), this.useOtherDataForWS(), this.form());
  }

  protected getPreSets(): CoreSitePluginsPreSets {
    return { ...this.preSets(), siteId: this.siteId };
  }

  /** What follows the site's answer. */
  protected succeed(_answer: unknown): void | Promise<void> {
    // The outputs have told it.
  }
}
