import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { SiteParams } from '@/services/sites/protocol.contract';
import { CoreSites } from '@/services/sites/sites';
import { deletionOf, restoreItem } from '@/services/sync/item-deletion';
import type { CoreOfflineWork, CoreSentItem } from '@/services/sync/offline-work';
import { withItem } from '@/services/sync/with-item';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import type { AddonNotesAnswer, AddonNotesPublishState, AddonNotesRecord } from './notes.contract';

declare global {
  interface CoreEventsData {
    addon_notes_auto_synced: { courseId: number; warnings: string[] };
  }
}

export const NOTES_SYNCED = 'addon_notes_auto_synced';

/** Brings the lists of a course up to date: each note stands in those for one person and for all. */
const updateNote = (
  { site, id, group }: CoreSentItem,
  update: (former?: AddonNotesRecord) => AddonNotesRecord | undefined,
  isIn: (state: AddonNotesPublishState, userid: number) => boolean = () => false,
) =>
  site.updateAnswers('core_notes_get_course_notes', { courseid: Number(group) }, (lists, place) => {
    const updated = (['site', 'course', 'personal'] as const).map((state) => {
      const name = `${state}notes` as const;
      const isHere = isIn(state, place.userid);

      return [name, withItem(lists[name] ?? [], id, (one) => (isHere ? update(one) : undefined))];
    });

    return Object.fromEntries(updated) as AddonNotesAnswer;
  });

/** A note that somebody writes. It belongs to its course. */
export const NEW_NOTE: CoreOfflineWork<SiteParams<'core_notes_create_notes'>, AddonNotesRecord> = {
  name: 'core_note',
  updateAnswers({ data, answer, ...sent }) {
    // It may have been changed since the site answered.
    const note = { ...answer, content: writePlainText(data.text) };

    return updateNote(
      sent,
      () => note,
      (state, userid) => state === data.publishstate && (!userid || userid === data.userid),
    );
  },
  deletion: {
    name: 'core_note_deletion',
    function: 'core_notes_delete_notes',
    idName: 'id',
    updateAnswers: (deleted) => updateNote(deleted, () => undefined),
  },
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
    await restoreItem(NEW_NOTE, siteId, String(noteId));
  }
}

export const AddonNotesOffline = makeSingleton(AddonNotesOfflineProvider);
