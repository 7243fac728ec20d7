import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreSites } from '@/services/sites/sites';
import { CoreSyncBaseProvider, type CoreSyncResult } from '@/services/sync/sync-base';
import { CoreComments } from './comments';
import type { CoreCommentsAreaKey } from './comments-area';
import { announceSynced, COMMENTS_SYNCED, DELETED_COMMENT, NEW_COMMENT } from './comments-offline';

const CORE_COMMENTS_SYNC = 'core_comments';
const WORKS = [NEW_COMMENT, DELETED_COMMENT];

/** Sends the comments and deletions that wait for a connection. */
@Injectable({ providedIn: 'root' })
export class CoreCommentsSyncProvider extends CoreSyncBaseProvider {
  /** The app has sent something by itself. */
  static readonly AUTO_SYNCED = COMMENTS_SYNCED;

  constructor() {
    super(CORE_COMMENTS_SYNC);
  }

  /** Sends what waits for an item. With `force` also what the site has refused before. */
  syncComments(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    options: { siteId?: string; force?: boolean } = {},
  ): Promise<CoreSyncResult> {
    const { siteId = CoreSites.getCurrentSiteId(), force } = options;
    const key = JSON.stringify([contextLevel, instanceId, component, itemId, area]);

    return this.syncItem(key, siteId, WORKS, force);
  }

  /** The same for all items of an account. */
  async syncAllComments(siteId: string, force?: boolean): Promise<void> {
    const synced = await this.syncAll(siteId, WORKS, (key) =>
      this.syncItem(key, siteId, WORKS, force),
    );
    for (const { id, result } of synced) {
      announceSynced(JSON.parse(id), result.warnings, siteId);
    }
  }

  protected override async invalidate(key: string, siteId: string): Promise<void> {
    await CoreComments.invalidateCommentsData(...(JSON.parse(key) as CoreCommentsAreaKey), siteId);
  }
}

export const CoreCommentsSync = makeSingleton(CoreCommentsSyncProvider);
