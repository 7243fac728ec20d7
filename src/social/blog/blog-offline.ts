import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { requireGone } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { siteIdOf } from '@/services/sync/item-ids';
import { CoreOfflineSend, type CoreOfflineWork } from '@/services/sync/offline-send';
import type { AddonBlogEntryText } from './blog.contract';

/** What somebody has written into an entry. */
export interface AddonBlogWrittenEntry extends AddonBlogEntryText, SiteChangeBase {
  /** Whether the site has these files already. */
  hasSameFiles: boolean;
}

/** A new entry, or a change of one that the site has: that one waits under the entry's own id. */
export const ENTRY: CoreOfflineWork<AddonBlogWrittenEntry, { entryid: number }> = {
  name: 'core_blog_entry',
  getTitle: ({ subject }) => subject,
  getText: ({ summary }) => summary,
  getItemId: ({ entryid }) => entryid,
  send({ id, data, write, uploadFiles }) {
    const { hasSameFiles, timemodified, editid, ...text } = data;
    const entryid = siteIdOf(id);
    if (entryid) {
      return write('core_blog_update_entry', async () => ({
        ...text,
        entryid,
        timemodified,
        editid,
        ...(!hasSameFiles && { attachmentsid: await uploadFiles() }),
      }));
    }

    return write(
      'core_blog_add_entry',
      async () => ({ ...text, attachmentsid: await uploadFiles() }),
      {
        change: (former, params) => ({
          function: 'core_blog_update_entry',
          params: { ...params, entryid: former.entryid },
        }),
      },
    );
  },
};

/** An entry that somebody takes back. */
export const DELETED_ENTRY: CoreOfflineWork<{ entryid: number }> = {
  name: 'core_blog_deletion',
  async send({ site, data, write }) {
    await requireGone(write('core_blog_delete_entry', data));
    // A change of it can't go anywhere any more.
    await CoreOfflineSend.drop(ENTRY, site.id, String(data.entryid));
  },
};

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
