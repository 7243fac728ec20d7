import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { deletionOf, restoreItem } from '@/services/sync/item-deletion';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { haveSameWords } from '@/services/sync/same-words';
import { getUnsentItems } from '@/services/sync/unsent-items';
import { newOf, withoutNew } from '@/services/sync/with-unsent';
import { writePlainText } from '@/ui/rich-text-editor/plain-text';
import { type CoreCommentsAreaKey, toArea, toParams } from './comments-area';
import type { CoreCommentsItem } from './comments.contract';
import { keepComment, removeComment } from './stored-comments';

declare global {
  interface CoreEventsData {
    core_comments_auto_synced: {
      contextLevel: string;
      instanceId: number;
      componentName: string;
      itemId: number;
      area: string;
      warnings: string[];
    };
  }
}

export const COMMENTS_SYNCED = 'core_comments_auto_synced';

/** Tells the screens that the app has sent something by itself, or has tried to. */
export function announceSynced(key: CoreCommentsAreaKey, warnings: string[], siteId: string): void {
  const { component: componentName, ...place } = toArea(key);
  CoreEvents.trigger(COMMENTS_SYNCED, { ...place, componentName, warnings }, siteId);
}

/** A comment that somebody writes. */
export const NEW_COMMENT: CoreOfflineWork<
  { area: CoreCommentsAreaKey; text: string },
  CoreCommentsItem
> = {
  name: 'core_comment',
  // It may have been changed since the site answered.
  updateAnswers: ({ site, data: { area, text }, answer, isNew }) =>
    keepComment(site, area, { ...answer, content: writePlainText(text) }, isNew),
  deletion: {
    name: 'core_comment_deletion',
    function: 'core_comment_delete_comment',
    idName: 'id',
    updateAnswers: ({ site, id, group }) => removeComment(site, JSON.parse(group), id),
  },
  getItemId: ({ id }) => id,
  send: ({ data: { area, text }, write }) =>
    write(
      'core_comment_add_comment',
      { ...toParams(area), text },
      { change: ({ id }) => ({ function: 'core_comment_update_comment', params: { id, text } }) },
    ),
};

/** A comment that somebody takes back. */
export const DELETED_COMMENT = deletionOf(NEW_COMMENT);

/** The comment that waits to be sent. */
export interface CoreCommentsPendingComment {
  /** Names it when it is sent again. */
  id: string;
  /** As it was typed. */
  content: string;
  /** Seconds. */
  lastmodified: number;
  /** Why the site has refused it. */
  problem: string | null;
  isBeingSent?: boolean;
}

export interface CoreCommentsPendingDeletion {
  commentid: number;
  deleted: number;
  problem: string | null;
}

/** What the site doesn't know yet about the comments on an item. */
@Injectable({ providedIn: 'root' })
export class CoreCommentsOfflineProvider {
  async getComment(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCommentsPendingComment | undefined> {
    const key = JSON.stringify([contextLevel, instanceId, component, itemId, area]);
    const [entry] = newOf((await getUnsentItems(NEW_COMMENT, siteId, key)).written);

    return (
      entry && {
        id: entry.id,
        content: entry.data.text,
        lastmodified: Math.floor(entry.created / 1000),
        problem: entry.problem,
        isBeingSent: entry.isBeingSent,
      }
    );
  }

  /** The comments of the site without that which still waits here. */
  async withoutWaiting(
    comments: CoreCommentsItem[],
    key: CoreCommentsAreaKey,
    siteId: string,
  ): Promise<CoreCommentsItem[]> {
    const waiting = await getUnsentItems(NEW_COMMENT, siteId, JSON.stringify(key));
    const me = (await CoreSites.getSite(siteId)).getUserId();

    return withoutNew(comments, waiting, ({ id, userid, content, timecreated }, { text }) => ({
      timecreated,
      isAlike: userid === me && haveSameWords(content, writePlainText(text)),
      isNamedIn: (comment: CoreCommentsItem) => comment.id === id,
    }));
  }

  async getDeletedComments(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCommentsPendingDeletion[]> {
    const key = JSON.stringify([contextLevel, instanceId, component, itemId, area]);
    const entries = await CoreOfflineSend.getEntries(DELETED_COMMENT, siteId, key);

    return entries.map(({ id, problem }) => ({ commentid: Number(id), deleted: 1, problem }));
  }

  /** Keeps a comment that was to be deleted. */
  async undoDeleteComment(commentId: number, siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await restoreItem(NEW_COMMENT, siteId, String(commentId));
  }
}

export const CoreCommentsOffline = makeSingleton(CoreCommentsOfflineProvider);
