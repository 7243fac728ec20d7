import { expand, merge, timer } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreEvents } from '@/services/events/events';
import { CoreSitesReadingStrategy, type CoreSiteWSPreSets } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';
import { CoreSitePlugins } from '../siteplugins';
import type { CoreSitePluginsPlugin } from '../siteplugins.contract';
import { mayRunBesideOtherSites } from './other-sites';
import { showStyles, showTexts } from './plugin-looks';
import { RunningHandler } from './running-handler';
import { setScriptPermission } from './script-permission';

const CACHE_KEY = 'CoreSitePlugins:plugins';
/** Handlers that come within this time are told of together. In milliseconds. */
const TOGETHER = 50;
const RETRY = 60_000;
const LONGEST_PAUSE = 3_600_000;
/** Each comes after a pause twice as long: a plug-in that is broken stays so, and all others are read anew with it. */
const FURTHER_TRIES = timer(RETRY).pipe(
  expand((_, tries) => timer(Math.min(RETRY * 2 ** (tries + 1), LONGEST_PAUSE))),
);

const logger = CoreLogger.getInstance('CoreSitePluginsInitService');

/** The plug-ins of one account, from when it is opened until it is left. */
export class AccountPlugins {
  isClosed = false;

  private readonly handlers = new Map<string, RunningHandler>();
  /** What couldn't be read is asked for again. */
  private readonly retries = merge(CoreNetwork.onChange(), FURTHER_TRIES).subscribe(() => {
    if (CoreNetwork.isOnline() && this.isIncomplete) {
      void CoreUtils.ignoreErrors(this.load());
    }
  });
  /** At once: the next account may come in the same moment. */
  private readonly logout = CoreEvents.on(CoreEvents.LOGOUT, () => this.close());
  private readonly tellScreens = CoreUtils.debounce(
    () => CoreEvents.trigger(CoreEvents.SITE_PLUGINS_LOADED, {}, this.site.id),
    TOGETHER,
  );
  private stored?: Promise<void>;
  private permission?: Promise<boolean>;
  private isListMissing = false;

  constructor(private readonly site: CoreSite) {}

  /** Begins with what this device has stored, then takes over what is different on the site. */
  async load(): Promise<void> {
    try {
      await (this.stored ??= CoreUtils.ignoreErrors(this.startStored()));
      await this.update({ getNewest: true });
    } finally {
      if (!this.isClosed) {
        CoreSitePluginsState.noteStarted();
        CoreSitePlugins.areLoaded.set(true);
      }
    }
  }

  close(): void {
    this.isClosed = true;
    this.retries.unsubscribe();
    this.logout.off();
    this.show([]);
    this.handlers.forEach((handler) => handler.end());
    CoreSitePlugins.areLoaded.set(false);
    CoreSitePluginsState.clear();
  }

  private get isIncomplete(): boolean {
    return this.isListMissing || [...this.handlers.values()].some(({ isUnread }) => isUnread);
  }

  private async startStored(): Promise<void> {
    if ((await this.site.getStoredAnswers('tool_mobile_get_plugins', CACHE_KEY)).length) {
      await this.update({ readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST });
      if (!this.isClosed) {
        CoreSitePluginsState.noteStarted();
      }
    }
  }

  private async update(preSets: CoreSiteWSPreSets): Promise<void> {
    const { site } = this;
    this.isListMissing = true;
    const answer = await site.read(
      'tool_mobile_get_plugins',
      {},
      { ...preSets, cacheKey: CACHE_KEY },
    );
    this.isListMissing = false;
    const plugins = await this.leaveOutForbidden(answer.plugins);
    if (this.isClosed) {
      return;
    }

    setScriptPermission(site.id, plugins.length > 0).catch((error) =>
      logger.warn('Scripts could not be allowed', error),
    );
    this.show(plugins);
    const offered = plugins.flatMap((plugin) =>
      Object.entries(plugin.handlers ?? {}).map(([key, schema]) => ({
        name: `${plugin.component}_${key}`,
        plugin,
        schema,
      })),
    );
    for (const [name, handler] of this.handlers) {
      if (!offered.some((offer) => offer.name === name)) {
        handler.end();
        this.handlers.delete(name);
        this.tellScreens();
      }
    }

    // Each by itself: none waits for one that is slow, or fails with it.
    await Promise.all(
      offered.map(async ({ name, plugin, schema }) => {
        const handler = this.handlers.get(name) ?? new RunningHandler(name, site.id);
        this.handlers.set(name, handler);
        try {
          if (await handler.update(plugin, schema, preSets)) {
            this.tellScreens();
          }
        } catch (error) {
          logger.warn(`${name} has no place in the app`, error);
        }
      }),
    );
  }

  /** Nothing of them starts before people have agreed, where that is up to them. */
  private async leaveOutForbidden(
    plugins: CoreSitePluginsPlugin[],
  ): Promise<CoreSitePluginsPlugin[]> {
    if (!plugins.length) {
      return plugins;
    }
    this.permission ??= mayRunBesideOtherSites(this.site);

    return (await this.permission) ? plugins : [];
  }

  private show(plugins: CoreSitePluginsPlugin[]): void {
    if (JSON.stringify(plugins) !== JSON.stringify(CoreSitePluginsState.plugins())) {
      CoreSitePluginsState.plugins.set(plugins);
      showTexts(plugins);
      showStyles(plugins);
    }
  }
}
