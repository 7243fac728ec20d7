import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreSyncBaseProvider, type CoreSyncResult } from '@/services/sync/sync-base';
import { CoreUtils } from '@/services/util/utils';
import { AddonNotes } from './notes';
import { DELETED_NOTE, NEW_NOTE, NOTES_SYNCED } from './notes-offline';

const WORKS = [NEW_NOTE, DELETED_NOTE];

/** Sends the notes and deletions that wait for a connection. */
@Injectable({ providedIn: 'root' })
export class AddonNotesSyncProvider extends CoreSyncBaseProvider {
  /** The app has sent something by itself. */
  static readonly AUTO_SYNCED = NOTES_SYNCED;

  constructor() {
    super('core_notes');
  }

  /** Sends what waits for a course. With `force` also what the site has refused before. */
  syncNotes(
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
    force = false,
  ): Promise<CoreSyncResult> {
    return this.syncItem(courseId, siteId, WORKS, force);
  }

  /** The same for all courses of an account. */
  async syncAllNotes(siteId: string, force?: boolean): Promise<void> {
    const synced = await this.syncAll(siteId, WORKS, (id) =>
      this.syncNotes(Number(id), siteId, force),
    );
    for (const { id, result } of synced) {
      const { AUTO_SYNCED } = AddonNotesSyncProvider;
      const { warnings } = result;
      CoreEvents.trigger(AUTO_SYNCED, { courseId: Number(id), warnings }, siteId);
    }
  }

  /** For when somebody has left a note that waits: a connection may have come back meanwhile. */
  async syncUnsent(_courseId: number, siteId: string): Promise<void> {
    await CoreUtils.ignoreErrors(this.syncAllNotes(siteId));
  }

  protected override async invalidate(courseId: string, siteId: string): Promise<void> {
    await AddonNotes.invalidateNotes(Number(courseId), undefined, siteId);
  }
}

export const AddonNotesSync = makeSingleton(AddonNotesSyncProvider);
