import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { deleteItem } from '@/services/sync/item-deletion';
import { CoreOfflineSend, type CoreSendOutcome } from '@/services/sync/offline-send';
import {
  cacheKeyOf,
  type CoreCommentsArea,
  type CoreCommentsAreaKey,
  toParams,
} from './comments-area';
import { announceSynced, CoreCommentsOffline, NEW_COMMENT } from './comments-offline';
import type {
  CoreCommentsAreaParams,
  CoreCommentsItem,
  CoreCommentsPageResult,
} from './comments.contract';

/** The path of the comments on an item: "comments/module/120/mod_data/7". */
export const CORE_COMMENTS_PAGE_NAME = 'comments';

declare global {
  interface CoreEventsData {
    core_comments_count_changed: CoreCommentsArea & { countChange: number };
  }
}

/** A comment to delete: without an id, the one that waits to be sent. */
export interface CoreCommentsDeletion extends CoreCommentsAreaParams {
  id?: number;
  content: string;
}

/** Short remarks of people on an item, such as an entry of a blog. */
@Injectable({ providedIn: 'root' })
export class CoreCommentsProvider {
  /** A comment has been added on the site or deleted there; by 0 when one waits on this device. */
  static readonly COMMENTS_COUNT_CHANGED_EVENT = 'core_comments_count_changed';
  /** How many comments a full page has. */
  static readonly pageSize = 10;

  /** Whether the current site has comments. */
  areCommentsEnabledInSite(): boolean {
    const site = CoreSites.getCurrentSite();

    return (
      !!site?.wsAvailable('core_comment_get_comments') &&
      !site.isFeatureDisabled('NoDelegate_CoreComments')
    );
  }

  /** Whether the app can add and delete them on the current site. */
  async isAddCommentsAvailable(): Promise<boolean> {
    return !!CoreSites.getCurrentSite()?.wsAvailable('core_comment_add_comment');
  }

  /** A page of comments; 0 is the newest. */
  async getComments(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    page = 0,
    { siteId, readingStrategy }: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCommentsPageResult> {
    const site = await CoreSites.getSite(siteId);
    const key: CoreCommentsAreaKey = [contextLevel, instanceId, component, itemId, area];

    return site.read(
      'core_comment_get_comments',
      { ...toParams(key), page },
      {
        cacheKey: cacheKeyOf(key),
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_OFTEN,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
  }

  /**
   * Sends a comment, and answers what the site made of it; false when it waits for a connection. There is one waiting
   * comment for each item: with its `id` the text takes its place, else the text is added to it.
   */
  async addComment(
    text: string,
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    options: { id?: string; siteId?: string } = {},
  ): Promise<CoreCommentsItem | false> {
    const { siteId = CoreSites.getCurrentSiteId() } = options;
    const key: CoreCommentsAreaKey = [contextLevel, instanceId, component, itemId, area];
    const waiting = await CoreCommentsOffline.getComment(...key, siteId);
    const isAnother = !!waiting && waiting.id !== options.id;
    const result = await CoreOfflineSend.run(NEW_COMMENT, {
      siteId,
      id: waiting?.id ?? options.id ?? crypto.randomUUID(),
      group: JSON.stringify(key),
      data: { area: key, text: isAnother ? `${waiting.content}\n\n${text}` : text },
      onNews: (outcome) => this.hearNews(key, siteId, outcome),
    });

    return result.state === 'sent' && result.answer;
  }

  /** Deletes a comment. Answers false when the site will only hear of it later. */
  async deleteComment(
    comment: CoreCommentsDeletion,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<boolean> {
    const { contextlevel, instanceid, component, itemid, area, id } = comment;
    const key: CoreCommentsAreaKey = [contextlevel, instanceid, component, itemid, area];
    const waiting = await CoreCommentsOffline.getComment(...key, siteId);
    const deletedId = id === undefined ? waiting?.id : String(id);
    if (deletedId === undefined) {
      return true;
    }

    const group = JSON.stringify(key);
    const onNews = (outcome: CoreSendOutcome) => this.hearNews(key, siteId, outcome);
    const result = await deleteItem(
      NEW_COMMENT,
      { siteId, id: deletedId },
      (deletion, toSend) => CoreOfflineSend.run(deletion, { ...toSend, group, onNews }),
      onNews,
    );

    return result?.state === 'sent';
  }

  /** Has all pages of an item's comments be read anew. */
  async invalidateCommentsData(
    contextLevel: string,
    instanceId: number,
    component: string,
    itemId: number,
    area = '',
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(
      cacheKeyOf([contextLevel, instanceId, component, itemId, area]),
    );
  }

  private async hearNews(
    key: CoreCommentsAreaKey,
    siteId: string,
    outcome: CoreSendOutcome,
  ): Promise<void> {
    if (outcome !== 'waiting') {
      await this.invalidateCommentsData(...key, siteId);
    }
    announceSynced(key, [], siteId);
  }
}

export const CoreComments = makeSingleton(CoreCommentsProvider);
