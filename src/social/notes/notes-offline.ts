import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { SiteParams } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { deletionOf } from '@/services/sync/item-deletion';
import { CoreOfflineSend, type CoreOfflineWork } from '@/services/sync/offline-send';
import type { AddonNotesRecord } from './notes.contract';

declare global {
  interface CoreEventsData {
    addon_notes_auto_synced: { courseId: number; warnings: string[] };
  }
}

export const NOTES_SYNCED = 'addon_notes_auto_synced';

/** A note that somebody writes. It belongs to its course. */
export const NEW_NOTE: CoreOfflineWork<SiteParams<'core_notes_create_notes'>, AddonNotesRecord> = {
  name: 'core_note',
  isShown: true,
  deletion: { name: 'core_note_deletion', function: 'core_notes_delete_notes', idName: 'id' },
  getItemId: ({ id }) => id,
  send: ({ data, write }) =>
    write('core_notes_create_notes', data, {
      change: ({ id }, { publishstate, text }) => ({
        function: 'core_notes_update_notes',
        params: { id, publishstate, text },
      }),
    }),
};

/** A note that somebody takes back. */
export const DELETED_NOTE = deletionOf(NEW_NOTE);

/** What the site doesn't know yet about the notes of a course. */
@Injectable({ providedIn: 'root' })
export class AddonNotesOfflineProvider {
  /** Keeps a note that was to be deleted. */
  async undoDeleteNote(noteId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await CoreOfflineSend.discard(DELETED_NOTE, siteId, String(noteId));
  }
}

export const AddonNotesOffline = makeSingleton(AddonNotesOfflineProvider);
