import { CoreCourse } from '@/services/course/course';
import type { CoreFollowedLink } from '@/services/delegates/link';
import { idFrom } from '@/services/delegates/links/link-handler';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { ADDON_MOD_FORUM_PAGE_NAME, AddonModForum } from './forum-service';

/** What notifications tell about a post beside its address. */
interface PostData {
  cmid?: number | string;
  instance?: number | string;
  discussionid?: number | string;
  postid?: number | string;
}

/** Opens a discussion, at a post of it if the address names one ("discuss.php?d=42#p99"). */
export async function openDiscussion({
  params: { d, parent, urlHash = '', ...params },
  data,
  courseId,
  siteId,
}: Pick<CoreFollowedLink, 'params' | 'data' | 'courseId' | 'siteId'>): Promise<void> {
  const { cmid, instance, discussionid, postid } = (data ?? {}) as PostData;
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

/** Opens the post that a notification is about. */
export async function openNotifiedPost(
  notification: CorePushNotificationsNotificationData,
): Promise<void> {
  const { site: siteId, courseid, contexturl = '', customdata: data = {} } = notification;
  // What is stored lacks the new post.
  await CoreUtils.ignoreErrors(AddonModForum.invalidateContent(toId(data['cmid']) ?? 0, 0, siteId));
  const params = CoreUrl.extractUrlParams(contexturl);
  await openDiscussion({ params, data, courseId: Number(courseid), siteId });
}

/** Opens the form for a discussion in the forum of a link. */
export async function openNewDiscussion({ id, show, siteId }: CoreFollowedLink): Promise<void> {
  const forumId = id('forum')!;
  const loading = await CoreLoadings.show();
  try {
    const { id: cmId, course } = await CoreCourse.getModuleBasicInfoByInstance(forumId, 'forum', {
      siteId,
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    });
    await show(`${ADDON_MOD_FORUM_PAGE_NAME}/${course}/${cmId}/new/0`, { forumId });
  } finally {
    await loading.dismiss();
  }
}

const toId = (value: unknown) => idFrom({ value: String(value ?? '') }, 'value');
