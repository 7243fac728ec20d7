import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import type {
  CorePushNotificationsClickHandler,
  CorePushNotificationsNotificationData,
} from '@/services/delegates/push-notifications-delegate';
import type { CoreTagAreaHandler } from '@/services/delegates/tag-area-delegate';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { type CoreTagFeedItem, CoreTagHelper } from '@/social/tag/tag-helper';
import {
  ADDON_MOD_FORUM_FEATURE_NAME,
  ADDON_MOD_FORUM_MARK_READ_EVENT,
  ADDON_MOD_FORUM_PAGE_NAME,
  AddonModForum,
} from './forum-service';

/** How a forum follows who has read what: not at all, or for those who want it. Otherwise for everybody. */
const NOT_TRACKED = 0;
const TRACKED_IF_WANTED = 1;

/** Shows forums in their course with the number of new posts, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModForumModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModForum;
  override supportedFeatures = {
    ...GRADED_ACTIVITY_FEATURES,
    [CoreConstants.FEATURE_RATE]: true,
    [CoreConstants.FEATURE_PLAGIARISM]: true,
    [CoreConstants.FEATURE_MOD_PURPOSE]: 'collaboration',
  };

  override async getData(
    module: CoreCourseModuleData,
    courseId: number,
    sectionId?: number,
    forCoursePage?: boolean,
  ): Promise<CoreCourseModuleDisplayData> {
    const data = await super.getData(module, courseId, sectionId, forCoursePage);
    if (module.uservisible === false || !(await isTracked(module))) {
      return data;
    }
    const siteId = CoreSites.getCurrentSiteId();
    if (module.afterlink) {
      data.extraBadge = badgeFor(Number(/>(\d+)[^<]+/.exec(module.afterlink)?.[1]));
    } else if (module.afterlink === undefined) {
      void this.updateBadge(data, module.id, siteId);
    }
    const observer = CoreEvents.on(
      ADDON_MOD_FORUM_MARK_READ_EVENT,
      ({ moduleId }) => {
        if (moduleId === module.id) {
          void this.updateBadge(data, module.id, siteId);
        }
      },
      siteId,
    );
    data.onDestroy = () => observer.off();

    return data;
  }

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./components/index/forum-index')).AddonModForumIndexComponent;
  }

  private async updateBadge(
    data: CoreCourseModuleDisplayData,
    cmId: number,
    siteId: string,
  ): Promise<void> {
    const readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST;
    const forum = await CoreUtils.ignoreErrors(
      AddonModForum.getForum(cmId, { siteId, readingStrategy }),
    );
    data.extraBadge = badgeFor(forum?.unreadpostscount);
  }
}

export const AddonModForumModuleHandler = makeSingleton(AddonModForumModuleHandlerService);

async function isTracked({ customdata = '' }: CoreCourseModuleData): Promise<boolean> {
  const settings = CoreText.parseJSON<{ trackingtype?: number | string }>(customdata, {});
  const type = settings.trackingtype === undefined ? undefined : Number(settings.trackingtype);
  if (type === TRACKED_IF_WANTED) {
    const { trackforums } = await CoreUser.getProfile(CoreSites.getCurrentSiteUserId());
    return trackforums !== 0;
  }

  return type !== NOT_TRACKED;
}

const badgeFor = (unread = 0) =>
  unread > 0 ? Translate.instant('addon.mod_forum.unreadpostsnumber', { $a: unread }) : '';

/** What notifications tell about a post beside its address. */
interface PostData {
  cmid?: number | string;
  instance?: number | string;
  discussionid?: number | string;
  postid?: number | string;
}

/** Opens a discussion, at a post of it if the address names one ("discuss.php?d=42#p99"). */
async function openDiscussion(
  { d, parent, urlHash = '', ...params }: Record<string, string>,
  { cmid, instance, discussionid, postid }: PostData = {},
  courseId?: number,
  siteId?: string,
): Promise<void> {
  const discussionId = toId(d) ?? toId(discussionid);
  if (!discussionId) {
    return;
  }
  await CoreNavigator.navigateToSitePath(
    `${ADDON_MOD_FORUM_PAGE_NAME}/discussion/${discussionId}`,
    {
      siteId,
      params: {
        courseId: courseId || (toId(params['courseid']) ?? toId(params['cid'])),
        cmId: toId(cmid),
        forumId: toId(instance),
        postId: toId(postid) ?? toId(urlHash.replace(/^p/, '')),
        parent: toId(parent),
      },
    },
  );
}

const toId = (value: unknown) => idFrom({ value: String(value ?? '') }, 'value');

/** Opens links to discussions and posts. */
@Injectable({ providedIn: 'root' })
export class AddonModForumDiscussionLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonModForumDiscussionLinkHandler';
  pattern = /\/mod\/forum\/discuss\.php.*([&?]d=\d+)/;
  override featureName = ADDON_MOD_FORUM_FEATURE_NAME;

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
    courseId?: number,
    data?: PostData,
  ): CoreContentLinksActionData[] {
    return [{ action: (siteId) => openDiscussion(params, data, courseId, siteId) }];
  }
}

export const AddonModForumDiscussionLinkHandler = makeSingleton(
  AddonModForumDiscussionLinkHandlerService,
);

/** Opens links that start a discussion. */
@Injectable({ providedIn: 'root' })
export class AddonModForumPostLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'AddonModForumPostLinkHandler';
  pattern = /\/mod\/forum\/post\.php.*([?&](forum)=\d+)/;
  override featureName = ADDON_MOD_FORUM_FEATURE_NAME;

  getActions(
    _siteIds: string[],
    _url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    const forumId = idFrom(params, 'forum');

    return forumId ? [{ action: (siteId) => this.openForm(forumId, siteId) }] : [];
  }

  private async openForm(forumId: number, siteId?: string): Promise<void> {
    const loading = await CoreLoadings.show();
    try {
      const { id, course } = await CoreCourse.getModuleBasicInfoByInstance(forumId, 'forum', {
        siteId,
        readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
      });
      const path = `${ADDON_MOD_FORUM_PAGE_NAME}/${course}/${id}/new/0`;
      await CoreNavigator.navigateToSitePath(path, { params: { forumId }, siteId });
    } finally {
      await loading.dismiss();
    }
  }
}

export const AddonModForumPostLinkHandler = makeSingleton(AddonModForumPostLinkHandlerService);

/** Lists posts that carry a tag. */
@Injectable({ providedIn: 'root' })
export class AddonModForumTagAreaHandlerService implements CoreTagAreaHandler {
  readonly name = 'AddonModForumTagAreaHandler';
  readonly type = 'mod_forum/forum_posts';

  async isEnabled(): Promise<boolean> {
    return true;
  }

  parseContent(content: string): CoreTagFeedItem[] {
    return CoreTagHelper.parseFeedContent(content);
  }

  async getComponent(): Promise<Type<unknown>> {
    return (await import('@/social/tag/components/tag-feed')).CoreTagFeedComponent;
  }
}

export const AddonModForumTagAreaHandler = makeSingleton(AddonModForumTagAreaHandlerService);

/** Opens the post that a notification is about. */
@Injectable({ providedIn: 'root' })
export class AddonModForumPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonModForumPushClickHandler';
  priority = 200;
  featureName = ADDON_MOD_FORUM_FEATURE_NAME;

  handles(notification: CorePushNotificationsNotificationData): boolean {
    const { notif, tavrekcomponent, name, contexturl, customdata } = notification;

    return (
      CoreUtils.isTrueOrOne(notif) &&
      tavrekcomponent === 'mod_forum' &&
      name === 'posts' &&
      !!(contexturl || customdata?.['discussionid'])
    );
  }

  async handleClick(notification: CorePushNotificationsNotificationData): Promise<void> {
    const { site, courseid, contexturl = '', customdata = {} } = notification;
    const data: PostData = customdata;
    // What is stored lacks the new post.
    await CoreUtils.ignoreErrors(AddonModForum.invalidateContent(toId(data.cmid) ?? 0, 0, site));
    await openDiscussion(CoreUrl.extractUrlParams(contexturl), data, Number(courseid), site);
  }
}

export const AddonModForumPushClickHandler = makeSingleton(AddonModForumPushClickHandlerService);
