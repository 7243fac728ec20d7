import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreGroups } from '@/services/course/groups';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import { type CoreDownloadableFile, CoreFilepool } from '@/services/files/filepool';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { CoreSyncResult } from '@/services/sync/sync-base';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import type { AddonModForumPostRecord, AddonModForumRecord } from './forum.contract';
import { ADDON_MOD_FORUM_COMPONENT, AddonModForum } from './forum-service';
import { AddonModForumSync } from './forum-sync';

/** How much of each group's list is kept. */
const PAGES = 2;

/** Keeps forums on the device: the newest discussions of all groups, with their posts, files and pictures. */
@Injectable({ providedIn: 'root' })
export class AddonModForumPrefetchHandlerService extends CoreCourseActivityPrefetchHandlerBase {
  name = 'AddonModForum';
  modName = 'forum';
  component = ADDON_MOD_FORUM_COMPONENT;
  override updatesNames = /^configuration$|^.*files$|^discussions$/;
  protected override readonly provider = AddonModForum;

  /** `getFiles` names the files, so that none of the markup is looked through again. */
  protected override async storeContent(
    { id }: CoreCourseModuleData,
    options: CoreSitesCommonWSOptions,
  ): Promise<string[]> {
    const forum = await AddonModForum.getForum(id, options);
    const posts = await this.getPosts(forum, options);
    const authors = posts.map(({ author }) => author);
    await CoreUser.prefetchUserAvatars(authors, 'userpictureurl', options.siteId);

    return [];
  }

  /** None when they can't be read: the size is then that of the description. */
  override async getFiles(module: CoreCourseModuleData): Promise<CoreDownloadableFile[]> {
    const read = async () => {
      const forum = await AddonModForum.getForum(module.id);
      const posts = await this.getPosts(forum, {});
      return [...this.getIntroFilesFromInstance(module, forum), ...posts.flatMap(filesOf)];
    };

    return CoreUtils.ignoreErrors(read(), []);
  }

  /** Sends what people have written, and their ratings. */
  sync(
    { instance }: CoreCourseModuleData,
    _courseId: number,
    siteId?: string,
  ): Promise<CoreSyncResult> {
    return AddonModForumSync.syncActivity(instance, siteId, true);
  }

  /** The posts that a download keeps, each once: some groups have discussions in common. */
  private async getPosts(
    forum: AddonModForumRecord,
    options: CoreSitesCommonWSOptions,
  ): Promise<AddonModForumPostRecord[]> {
    const { value: sortOrder } = await AddonModForum.getSelectedSortOrder(options.siteId);
    // Each choice of the list has pages of its own.
    const { groups } = await CoreGroups.getActivityGroupInfo(forum.cmid, true, options.siteId);
    const groupIds = groups.length ? groups.map(({ id }) => id) : [0];
    const lists = await Promise.all(
      groupIds.map((groupId) =>
        AddonModForum.getDiscussionsInPages(forum, {
          ...options,
          groupId,
          sortOrder,
          numPages: PAGES,
        }),
      ),
    );
    const discussionIds = new Set(lists.flat().map(({ discussion }) => discussion));
    const answers = await Promise.all(
      [...discussionIds].map((id) =>
        AddonModForum.getDiscussionPosts(id, { ...options, cmId: forum.cmid }),
      ),
    );

    return answers.flatMap(({ posts }) => posts);
  }
}

export const AddonModForumPrefetchHandler = makeSingleton(AddonModForumPrefetchHandlerService);

const filesOf = ({ attachments, messageinlinefiles, message }: AddonModForumPostRecord) => [
  ...attachments,
  ...(messageinlinefiles ??
    CoreFilepool.extractDownloadableFilesFromHtmlAsFakeFileObjects(message)),
];
