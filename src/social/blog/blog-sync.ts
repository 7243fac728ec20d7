import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import {
  CoreOfflineSend,
  type CoreSendOutcome,
  type CoreSendResult,
  type CoreToSend,
} from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreSyncBaseProvider, type CoreSyncResult } from '@/services/sync/sync-base';
import { CoreUtils } from '@/services/util/utils';
import { AddonBlog, AddonBlogProvider } from './blog';
import { DELETED_ENTRY, ENTRY } from './blog-offline';

declare global {
  interface CoreEventsData {
    /** Somebody has written, changed or deleted an entry here, or it has reached the site. */
    addon_blog_entry_updated: object;
  }
}

export const ADDON_BLOG_ENTRY_UPDATED = 'addon_blog_entry_updated';
/** All that somebody writes in the blog of a site goes out together. */
export const ADDON_BLOG_SITE_SYNC_ID = 'blog';

const WORKS = [ENTRY, DELETED_ENTRY];

/** Sends what people do in the blog, at once or when there is a connection again. */
@Injectable({ providedIn: 'root' })
export class AddonBlogSyncProvider extends CoreSyncBaseProvider {
  constructor() {
    super(AddonBlogProvider.COMPONENT);
  }

  /** Sends an entry or a deletion, or stores it. Fails when the site refuses it. */
  async send<Data, Answer>(
    work: CoreOfflineWork<Data, Answer>,
    toSend: CoreToSend<Data>,
  ): Promise<CoreSendResult<Answer>> {
    const { siteId } = toSend;
    const onNews = (outcome: CoreSendOutcome) => this.hearNews(siteId, outcome);
    const group = ADDON_BLOG_SITE_SYNC_ID;
    const result = await CoreOfflineSend.run(work, { ...toSend, group, onNews });
    await onNews(result.state === 'sent' ? 'sent' : 'waiting');

    return result;
  }

  /** Has the screens read again. */
  async hearNews(siteId: string, outcome: CoreSendOutcome): Promise<void> {
    if (outcome !== 'waiting') {
      // The site has answered, whatever becomes of the connection now.
      await CoreUtils.ignoreErrors(AddonBlog.invalidateEntries({}, siteId));
    }
    this.announce(0, siteId);
  }

  /** Sends what waits; with `force` also what the site has refused before. */
  async syncEntriesForSite(
    siteId = CoreSites.getCurrentSiteId(),
    force = false,
  ): Promise<CoreSyncResult> {
    const result = await this.syncItem(ADDON_BLOG_SITE_SYNC_ID, siteId, WORKS, force);
    if (result.updated || result.warnings.length) {
      this.announce(0, siteId);
    }

    return result;
  }

  /** For when somebody has left an entry that waits: a connection may have come back meanwhile. */
  async syncUnsent(_place: number, siteId: string): Promise<void> {
    await CoreUtils.ignoreErrors(this.syncEntriesForSite(siteId));
  }

  /** Has the screens read again. */
  announce(_place: number, siteId: string): void {
    CoreEvents.trigger(ADDON_BLOG_ENTRY_UPDATED, {}, siteId);
  }

  protected override async invalidate(_id: string, siteId: string): Promise<void> {
    await AddonBlog.invalidateEntries({}, siteId);
  }
}

export const AddonBlogSync = makeSingleton(AddonBlogSyncProvider);
