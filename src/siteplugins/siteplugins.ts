import { computed, Injectable, type Signal, signal } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleHandler } from '@/services/delegates/courses/course-module-delegate';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import type { SiteFunctionName } from '@/services/sites/protocol.contract';
import type { CoreSiteWSPreSets } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import {
  type CoreSitePluginsHandler,
  type CoreSitePluginsInitResult,
  templatesById,
} from './handler';
import type {
  CoreSitePluginsContent,
  CoreSitePluginsDelegateName,
  CoreSitePluginsPlugin,
} from './siteplugins.contract';

export type CoreSitePluginsArgs = Record<string, unknown>;

/** Which entries of a content's other data go along: those named; all for `true`, an empty text or an empty list. */
export type CoreSitePluginsOtherDataChoice = string[] | string | boolean | null;

export interface CoreSitePluginsPreSets extends CoreSiteWSPreSets {
  /** The current site when absent. */
  siteId?: string;
}

/** Knows the plug-ins of the current site, and asks the site on their behalf. */
@Injectable({ providedIn: 'root' })
export class CoreSitePluginsService {
  /** Whether the site has said which plug-ins it has, and each has started or failed. */
  readonly areLoaded = signal(false);

  private readonly handlers = signal<CoreSitePluginsHandler[]>([]);

  getCurrentSitePluginList(): CoreSitePluginsPlugin[] {
    return CoreSitePluginsState.plugins();
  }

  getSitePluginHandler<Delegate extends CoreSitePluginsDelegateName>(
    uniqueName: string,
  ): CoreSitePluginsHandler<Delegate> | undefined {
    const handler = this.handlers().find(({ name }) => name === uniqueName);

    return handler as CoreSitePluginsHandler<Delegate> | undefined;
  }

  /**
   * The handler that passes the first of the tests that any passes, as soon as it has started. It stays when its site takes it
   * away, so that nobody loses what they are writing there.
   */
  follow<Delegate extends CoreSitePluginsDelegateName>(
    ...tests: ((handler: CoreSitePluginsHandler) => boolean)[]
  ): Signal<CoreSitePluginsHandler<Delegate> | undefined> {
    let found: CoreSitePluginsHandler | undefined;

    return computed(() => {
      found = tests.map((test) => this.handlers().find(test)).find(Boolean) ?? found;

      return found as CoreSitePluginsHandler<Delegate> | undefined;
    });
  }

  /** The handler of the plug-in for this type of activity, also where the app has one of its own. */
  getModuleHandlerInstance(modName: string): CoreCourseModuleHandler | undefined {
    return CoreSitePluginsState.moduleHandlers.get(modName);
  }

  addHandler(handler: CoreSitePluginsHandler): void {
    this.handlers.update((handlers) => [...handlers, handler]);
  }

  removeHandler(handler: CoreSitePluginsHandler): void {
    this.handlers.update((handlers) => handlers.filter((other) => other !== handler));
  }

  /** Has the site render a method of a plug-in. */
  async getContent(
    component: string,
    method: string,
    args: CoreSitePluginsArgs = {},
    { siteId, ...preSets }: CoreSitePluginsPreSets = {},
  ): Promise<CoreSitePluginsContent> {
    const site = await CoreSites.getSite(siteId);
    const answer: Partial<CoreSitePluginsContent> = await site.read(
      'tool_mobile_get_content',
      { component, method, args },
      {
        component,
        ...preSets,
        travelsAlone: true,
        cacheKey: keyOf(`${component}:${method}`, args),
      },
    );

    return { templates: [], javascript: '', otherdata: {}, ...answer };
  }

  /** Whether this device has what a method without arguments answers. */
  async hasContent(component: string, method: string, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    const key = keyOf(`${component}:${method}`, {});

    return (await site.getStoredAnswers('tool_mobile_get_content', key)).length > 0;
  }

  async invalidateContent(
    component: string,
    method: string,
    args: CoreSitePluginsArgs = {},
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(keyOf(`${component}:${method}`, args));
  }

  /** What markup and scripts get of the handler's start, and of the answer that they came with. */
  createDataForJS(
    initResult?: CoreSitePluginsInitResult,
    content?: CoreSitePluginsContent,
  ): Record<string, unknown> {
    const jsResult = initResult?.jsResult;

    return {
      ...(typeof jsResult === 'object' && jsResult),
      ...(initResult && {
        INIT_TEMPLATES: templatesById(initResult.templates),
        INIT_OTHERDATA: initResult.otherdata ?? {},
      }),
      ...(content && {
        CONTENT_TEMPLATES: templatesById(content.templates),
        CONTENT_OTHERDATA: content.otherdata,
      }),
    };
  }

  /**
   * Calls a function of the site. Where `preSets` say how to use stored answers, it is a read, whose answer is kept for
   * work offline. Any other call reaches the site or fails, since it may send something.
   */
  async callWS(
    name: string,
    params: CoreSitePluginsArgs = {},
    { siteId, ...preSets }: CoreSitePluginsPreSets = {},
  ): Promise<unknown> {
    const site = await CoreSites.getSite(siteId);
    const wsFunction = name as SiteFunctionName;

    return isRead(preSets)
      ? site.read(wsFunction, params, {
          cacheKey: keyOf(name, params),
          ...preSets,
          travelsAlone: true,
        })
      : site.write(wsFunction, params, { ...preSets, keepsNulls: true });
  }

  async invalidateCallWS(
    name: string,
    params: CoreSitePluginsArgs = {},
    { siteId, cacheKey = keyOf(name, params) }: CoreSitePluginsPreSets = {},
  ): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(cacheKey);
  }

  loadOtherDataInArgs(
    args: CoreSitePluginsArgs = {},
    otherData: Record<string, unknown> = {},
    useOtherData?: CoreSitePluginsOtherDataChoice,
  ): CoreSitePluginsArgs {
    if (useOtherData === undefined || useOtherData === null || useOtherData === false) {
      return { ...args };
    }
    const names = useOtherData === true ? [] : [useOtherData].flat().filter(Boolean);
    const chosen = Object.entries(otherData).filter(
      ([name]) => !names.length || names.includes(name),
    );

    return { ...args, ...Object.fromEntries(chosen) };
  }
}

export const CoreSitePlugins = makeSingleton(CoreSitePluginsService);

function isRead(preSets: CoreSiteWSPreSets): boolean {
  const { getFromCache, getNewest, readingStrategy, updateFrequency } = preSets;

  return !!(getFromCache ?? getNewest ?? readingStrategy ?? updateFrequency);
}

/** The same for the same values in any order. */
function keyOf(name: string, args: CoreSitePluginsArgs): string {
  const entries = Object.entries(args).toSorted(([a], [b]) => (a < b ? -1 : 1));

  return `CoreSitePlugins:${name}:${JSON.stringify(Object.fromEntries(entries))}`;
}
