import { Injectable, signal } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSitePluginsPlugin } from '@/siteplugins/siteplugins.contract';
import type { CoreCourseModuleHandler } from './courses/course-module-delegate';

/** Screens go on without a plug-in that takes longer to start. In milliseconds. */
const LONGEST_WAIT = 3000;

/** What the rest of the app may know of the current site's plug-ins. Only `CoreSitePluginsInitService` changes it. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsStateService {
  readonly plugins = signal<CoreSitePluginsPlugin[]>([]);
  /** Their handlers of activities by type, also where the app has one of its own. */
  readonly moduleHandlers = new Map<string, CoreCourseModuleHandler>();

  private start = Promise.withResolvers<void>();

  /** Whether the current site has any. */
  get areOffered(): boolean {
    return !!CoreSites.getCurrentSite()?.wsAvailable('tool_mobile_get_plugins');
  }

  /**
   * Resolves when the plug-ins that this device has stored have joined their delegates: at once on a site without any, and
   * never late. For screens that would be wrong without one. Others come with `CoreEvents.SITE_PLUGINS_LOADED`.
   */
  async whenStarted(): Promise<void> {
    if (this.areOffered) {
      setTimeout(this.start.resolve, LONGEST_WAIT);
      await this.start.promise;
    }
  }

  noteStarted(): void {
    this.start.resolve();
  }

  /** The account has been left. */
  clear(): void {
    this.plugins.set([]);
    this.start.resolve();
    this.start = Promise.withResolvers();
  }
}

export const CoreSitePluginsState = makeSingleton(CoreSitePluginsStateService);
