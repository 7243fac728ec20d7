import { Injectable } from '@angular/core';

import { mayRunScripts } from '@/platform/script-policy';
import { makeSingleton } from '@/platform/singleton';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreEvents } from '@/services/events/events';
import { CoreLogger } from '@/services/util/logger';

/** Starts the plug-ins of the account that is opened, and ends them with it. For sites without any it loads nothing. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsInitService {
  /** The message with which a handler's start ends when its site doesn't want it for this person. */
  static readonly HANDLER_DISABLED = 'core_site_plugins_helper_handler_disabled';

  private isInUse = false;

  init(): void {
    const { LOGIN, SITE_UPDATED, LOGOUT } = CoreEvents;
    CoreEvents.onMultiple([LOGIN, SITE_UPDATED, LOGOUT], () => void this.followAccount());
  }

  private async followAccount(): Promise<void> {
    this.isInUse ||= CoreSitePluginsState.areOffered || mayRunScripts();
    try {
      if (this.isInUse) {
        await (await import('./start/follow-account')).followAccount();
      }
    } catch (error) {
      CoreLogger.getInstance('CoreSitePluginsInitService').warn('No plug-ins', error);
    }
  }
}

export const CoreSitePluginsInit = makeSingleton(CoreSitePluginsInitService);
