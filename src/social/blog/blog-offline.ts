import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { deletionOf } from '@/services/sync/item-deletion';
import { itemWork } from '@/services/sync/item-work';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { AddonBlogEntryText } from './blog.contract';

/** What somebody has written into an entry. */
export interface AddonBlogWrittenEntry extends AddonBlogEntryText, SiteChangeBase {
  /** Whether the site has these files already. */
  hasSameFiles: boolean;
}

/** A new entry, or a change of one that the site has. */
export const ENTRY = itemWork({
  name: 'core_blog_entry',
  getTitle: ({ subject }: AddonBlogWrittenEntry) => subject,
  getText: ({ summary }) => summary,
  add: 'core_blog_add_entry',
  update: 'core_blog_update_entry',
  idName: 'entryid',
  deletion: { name: 'core_blog_deletion', function: 'core_blog_delete_entry', idName: 'entryid' },
});

/** An entry that somebody takes back. */
export const DELETED_ENTRY = deletionOf(ENTRY);

/** What the site doesn't know yet about somebody's blog. */
@Injectable({ providedIn: 'root' })
export class AddonBlogOfflineProvider {
  /** Keeps an entry that was to be deleted. */
  async unmarkEntryAsRemoved(
    entryId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await CoreOfflineSend.discard(DELETED_ENTRY, siteId, String(entryId));
  }
}

export const AddonBlogOffline = makeSingleton(AddonBlogOfflineProvider);
