import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { requireDone } from '@/services/sites/failures';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { deleteItem } from '@/services/sync/item-deletion';
import { CoreOfflineSend, type CoreSendOutcome } from '@/services/sync/offline-send';
import { haveSameWords } from '@/services/sync/same-words';
import { getUnsentItems } from '@/services/sync/unsent-items';
import { newOf, withoutNew } from '@/services/sync/with-unsent';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import { DELETED_NOTE, NEW_NOTE, NOTES_SYNCED } from './notes-offline';
import type { AddonNotesAnswer, AddonNotesPublishState, AddonNotesRecord } from './notes.contract';

/** A note as screens show it. */
export interface AddonNotesNote extends Partial<AddonNotesRecord> {
  userid: number;
  usermodified: number;
  content: string;
  lastmodified: number;
  /** Names it while the site doesn't have it. */
  unsentId?: string;
  /** The site doesn't have it yet. */
  offline?: boolean;
  /** The site will hear later that it is to be deleted. */
  deleted?: boolean;
  /** Why the site has refused either. */
  problem?: string | null;
  isBeingSent?: boolean;
}

export type AddonNotesByType = Record<keyof AddonNotesAnswer, AddonNotesNote[]>;

/** What those who teach write down about the people in their courses. */
@Injectable({ providedIn: 'root' })
export class AddonNotesProvider {
  /** All notes about the people in a course, or about one of them. Those that wait to be sent come first. */
  async getNotes(
    courseId: number,
    userId = 0,
    { siteId, readingStrategy }: CoreSitesCommonWSOptions = {},
  ): Promise<AddonNotesByType> {
    const site = await CoreSites.getSite(siteId);
    const answer = await site.read(
      'core_notes_get_course_notes',
      { courseid: courseId, userid: userId },
      {
        cacheKey: cacheKeyOf(courseId),
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_OFTEN,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
    const unsent = await this.getUnsentNotes(courseId, userId, site.id);
    const waiting = await getUnsentItems(NEW_NOTE, site.id, String(courseId));
    const show = (state: AddonNotesPublishState): AddonNotesNote[] => {
      const name = `${state}notes` as const;
      const others = withoutNew(answer[name] ?? [], waiting, (note, own) => ({
        timecreated: note.lastmodified,
        isAlike:
          note.usermodified === site.getUserId() &&
          note.userid === own.userid &&
          haveSameWords(note.content, writePlainText(own.text)),
        isNamedIn: ({ id }: AddonNotesRecord) => id === note.id,
      }));

      return [...unsent[name], ...others];
    };

    return {
      sitenotes: show('site'),
      coursenotes: show('course'),
      personalnotes: show('personal'),
    };
  }

  /** Only those that wait to be sent. */
  async getUnsentNotes(
    courseId: number,
    userId = 0,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<AddonNotesByType> {
    const usermodified = (await CoreSites.getSite(siteId)).getUserId();
    const notes: AddonNotesByType = { sitenotes: [], coursenotes: [], personalnotes: [] };
    const { written } = await getUnsentItems(NEW_NOTE, siteId, String(courseId));
    for (const entry of newOf(written)) {
      const { userid, publishstate, text } = entry.data;
      if (!userId || userid === userId) {
        notes[`${publishstate}notes`].push({
          unsentId: entry.id,
          userid,
          usermodified,
          content: writePlainText(text),
          lastmodified: Math.floor(entry.created / 1000),
          offline: true,
          problem: entry.problem,
          isBeingSent: entry.isBeingSent,
        });
      }
    }

    return notes;
  }

  /** Marks the notes that will be deleted once there is a connection. */
  async setOfflineDeletedNotes(
    notes: AddonNotesNote[],
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const deletions = await CoreOfflineSend.getEntries(DELETED_NOTE, siteId, String(courseId));
    for (const { id: noteId, problem } of deletions) {
      const note = notes.find(({ id }) => String(id) === noteId);
      if (note) {
        Object.assign(note, { deleted: true, problem });
      }
    }
  }

  /** Says of each note whom it is about, also where the site hasn't told. */
  async getNotesUserData(
    notes: AddonNotesNote[],
    courseId?: number,
    siteId?: string,
  ): Promise<AddonNotesNote[]> {
    return Promise.all(
      notes.map(async (note) => {
        const profile = note.userfullname
          ? undefined
          : await CoreUtils.ignoreErrors(CoreUser.getProfile(note.userid, courseId, true, siteId));

        return profile
          ? {
              ...note,
              userfullname: profile.fullname,
              userpictureurl: profile.profileimageurl,
            }
          : note;
      }),
    );
  }

  /** Sends a note, and answers what the site made of it; false when it waits for a connection. */
  async addNote(
    userId: number,
    courseId: number,
    publishState: AddonNotesPublishState,
    text: string,
    options: { id?: string; siteId?: string } = {},
  ): Promise<AddonNotesRecord | false> {
    const { id = crypto.randomUUID() as string, siteId = CoreSites.getCurrentSiteId() } = options;
    const result = await CoreOfflineSend.run(NEW_NOTE, {
      siteId,
      id,
      group: String(courseId),
      data: { courseid: courseId, userid: userId, publishstate: publishState, text },
      onNews: (outcome) => this.hearNews(courseId, siteId, outcome),
    });

    return result.state === 'sent' && result.answer;
  }

  /** Deletes a note. Answers false when the site will only hear of it later. */
  async deleteNote(
    { id, unsentId }: Pick<AddonNotesNote, 'id' | 'unsentId'>,
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const group = String(courseId);
    const onNews = (outcome: CoreSendOutcome) => this.hearNews(courseId, siteId, outcome);
    const result = await deleteItem(
      NEW_NOTE,
      { siteId, id: unsentId ?? String(id) },
      (deletion, toSend) => CoreOfflineSend.run(deletion, { ...toSend, group, onNews }),
      onNews,
    );

    return result?.state === 'sent';
  }

  /** Has all notes of the course be read anew: each stands in its lists for one person and for all. */
  async invalidateNotes(courseId: number, _userId?: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(cacheKeyOf(courseId));
  }

  async logView(courseId: number, userId = 0, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('core_notes_view_notes', { courseid: courseId, userid: userId }));
  }

  private async hearNews(
    courseId: number,
    siteId: string,
    outcome: CoreSendOutcome,
  ): Promise<void> {
    if (outcome !== 'waiting') {
      await this.invalidateNotes(courseId, undefined, siteId);
    }
    CoreEvents.trigger(NOTES_SYNCED, { courseId, warnings: [] }, siteId);
  }
}

export const AddonNotes = makeSingleton(AddonNotesProvider);

const cacheKeyOf = (courseId: number) => `AddonNotes:${courseId}:`;
