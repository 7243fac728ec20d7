import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreFeatures } from '@/services/features/features';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreLogger } from '@/services/util/logger';
import { CoreSitePluginsState } from '../site-plugins';
import type {
  CoreContentLinksActionData,
  CoreContentLinksAction,
  CoreContentLinksHandler,
} from './link-handler';

interface Link {
  url: string;
  params: Record<string, string>;
  courseId?: number;
}

/** The links that the app can follow inside its own screens. `CoreContentLinksHelper` follows them. */
@Injectable({ providedIn: 'root' })
export class CoreContentLinksDelegateService {
  private readonly logger = CoreLogger.getInstance('CoreContentLinksDelegate');
  private readonly handlers = new Map<string, CoreContentLinksHandler>();

  /** Adds a handler, in place of an earlier one with the same name. */
  registerHandler(handler: CoreContentLinksHandler): void {
    this.handlers.set(handler.name, handler);
  }

  unregisterHandler(handler: CoreContentLinksHandler): void {
    if (this.handlers.get(handler.name) === handler) {
      this.handlers.delete(handler.name);
    }
  }

  /** What can be done with an address of a stored site, and on which sites. `data` goes to the handlers. */
  async getActionsFor(
    url: string,
    courseId?: number,
    username?: string,
    data?: unknown,
  ): Promise<CoreContentLinksAction[]> {
    const handlers = await this.findHandlers(url);
    if (!handlers.length) {
      return [];
    }

    const [siteIds, siteIdsOfUser] = await Promise.all([
      CoreSites.getSiteIdsFromUrl(url, true),
      CoreSites.getSiteIdsFromUrl(url, true, username),
    ]);
    const link = { url, params: CoreUrl.extractUrlParams(url), courseId };
    const actions = await Promise.all(
      handlers.map((handler) =>
        this.getActions(handler, handler.checkAllUsers ? siteIds : siteIdsOfUser, link, data),
      ),
    );

    return actions.flat();
  }

  /** The address of the site that a link belongs to: a stored one, else what stands before a page that the app knows. */
  async getSiteUrl(url: string): Promise<string | undefined> {
    const [siteId] = await CoreSites.getSiteIdsFromUrl(url, true);
    if (siteId) {
      return (await CoreSites.getSite(siteId)).getURL();
    }

    const [handler] = await this.findHandlers(url);
    const siteUrl = handler && url.slice(0, url.search(handler.pattern));

    return siteUrl && CoreUrl.isHttpURL(siteUrl) ? siteUrl : undefined;
  }

  private async findHandlers(url: string): Promise<CoreContentLinksHandler[]> {
    const find = () =>
      [...this.handlers.values()].filter(({ pattern }) => url.search(pattern) >= 0);
    await CoreFeatures.load();
    if (!find().length) {
      // It may lead to an activity of a plug-in.
      await CoreSitePluginsState.whenStarted();
    }

    return find();
  }

  private async getActions(
    handler: CoreContentLinksHandler,
    siteIds: string[],
    link: Link,
    data: unknown,
  ): Promise<CoreContentLinksAction[]> {
    const { url, params, courseId } = link;
    const answers = await Promise.all(siteIds.map((id) => this.isEnabled(handler, id, link)));
    const enabledIds = siteIds.filter((_, index) => answers[index]);
    if (!enabledIds.length) {
      return [];
    }

    const actions = await handler.getActions(enabledIds, url, params, courseId, data);
    return actions.map((action: CoreContentLinksActionData) => ({
      ...action,
      message: action.message ?? 'core.view',
      icon: action.icon ?? 'fas-eye',
      sites: action.sites ?? enabledIds,
    }));
  }

  private async isEnabled(
    handler: CoreContentLinksHandler,
    siteId: string,
    { url, params, courseId }: Link,
  ): Promise<boolean> {
    try {
      const site = await CoreSites.getSite(siteId);
      const isDisabled = !!handler.featureName && site.isFeatureDisabled(handler.featureName);

      return !isDisabled && (await handler.isEnabled(siteId, url, params, courseId));
    } catch (error) {
      this.logger.warn(`${handler.name} could not tell whether it takes the link`, error);
      return false;
    }
  }
}

export const CoreContentLinksDelegate = makeSingleton(CoreContentLinksDelegateService);
