import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import { CoreSites } from '@/services/sites/sites';
import { CoreLogger } from '@/services/util/logger';

/** Knows how the app should look for a site. */
export interface CoreStyleHandler {
  name: string;
  /** The sheets of higher ones come later, and so win. */
  priority: number;
  isEnabled(siteId: string, config?: CoreSitePublicConfigRecord): Promise<boolean>;
  /** A style sheet; empty for none. */
  getStyle(siteId: string, config?: CoreSitePublicConfigRecord): Promise<string>;
}

interface ShownSite {
  siteId: string;
  config?: CoreSitePublicConfigRecord;
}

/** Gives the app the look that the site in use wants. Nothing of it stays when the site is left. */
@Injectable({ providedIn: 'root' })
export class CoreStylesService {
  /** Stands for a site that somebody is about to sign in to. Handlers get its public configuration. */
  readonly TMP_SITE_ID = 'tmpsite';

  private readonly logger = CoreLogger.getInstance('CoreStylesService');
  private readonly handlers = new Map<string, CoreStyleHandler>();
  private sheets: HTMLStyleElement[] = [];
  private site?: ShownSite;
  private update = 0;

  async initialize(): Promise<void> {
    CoreEvents.on(CoreEvents.LOGIN, ({ siteId }) => this.show({ siteId }));
    CoreEvents.on(CoreEvents.SITE_UPDATED, ({ siteId }) => {
      if (siteId === this.site?.siteId) {
        void this.apply();
      }
    });
    CoreEvents.on(CoreEvents.LOGOUT, () => this.show());
    CoreEvents.on(CoreEvents.LOGIN_SITE_CHECKED, ({ config }) =>
      this.show({ siteId: this.TMP_SITE_ID, config }),
    );
    CoreEvents.on(CoreEvents.LOGIN_SITE_UNCHECKED, ({ loginSuccessful }) => {
      if (!loginSuccessful) {
        void this.showCurrentSite();
      }
    });

    await this.showCurrentSite();
  }

  /** Adds a handler, also while a site is shown. */
  registerStyleHandler(handler: CoreStyleHandler): void {
    this.handlers.set(handler.name, handler);
    void this.apply();
  }

  private showCurrentSite(): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();

    return this.show(siteId ? { siteId } : undefined);
  }

  private async show(site?: ShownSite): Promise<void> {
    if (site?.siteId !== this.site?.siteId || site?.config) {
      // At once: the other site's style may take a while.
      this.replaceSheets([]);
    }
    this.site = site;
    await this.apply();
  }

  private async apply(): Promise<void> {
    const { site } = this;
    const update = ++this.update;
    if (!site) {
      return;
    }

    const handlers = [...this.handlers.values()].sort((a, b) => a.priority - b.priority);
    const styles = await Promise.all(
      handlers.map(async (handler) => ({
        id: `${handler.name}-${site.siteId}`,
        css: await this.getStyle(handler, site),
      })),
    );
    if (update === this.update) {
      this.replaceSheets(styles.filter(({ css }) => css));
    }
  }

  private async getStyle(
    handler: CoreStyleHandler,
    { siteId, config }: ShownSite,
  ): Promise<string> {
    try {
      return (await handler.isEnabled(siteId, config))
        ? await handler.getStyle(siteId, config)
        : '';
    } catch (error) {
      this.logger.warn(`${handler.name} has no style for the site`, error);
      return '';
    }
  }

  private replaceSheets(styles: { id: string; css: string }[]): void {
    this.sheets.forEach((sheet) => sheet.remove());
    this.sheets = styles.map(({ id, css }) => {
      const sheet = document.createElement('style');
      sheet.id = id;
      sheet.textContent = css;

      return sheet;
    });
    document.head.append(...this.sheets);
  }
}

export const CoreStyles = makeSingleton(CoreStylesService);
