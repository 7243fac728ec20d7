import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { unreadIn } from './after-link';
import { ADDON_MOD_FORUM_MARK_READ_EVENT, AddonModForum } from './forum-service';

/** How a forum follows who has read what: not at all, or for those who want it. Otherwise for everybody. */
const NOT_TRACKED = 0;
const TRACKED_IF_WANTED = 1;

/** Shows beside a forum's name how many of its posts are new, until they are read. */
export async function showUnreadPosts(
  data: CoreCourseModuleDisplayData,
  module: CoreCourseModuleData,
): Promise<void> {
  if (!(await isTracked(module))) {
    return;
  }
  const siteId = CoreSites.getCurrentSiteId();
  if (module.afterlink) {
    data.extraBadge = badgeFor(unreadIn(module.afterlink));
  } else if (module.afterlink === undefined) {
    void updateBadge(data, module.id, siteId);
  }
  const observer = CoreEvents.on(
    ADDON_MOD_FORUM_MARK_READ_EVENT,
    ({ moduleId }) => {
      if (moduleId === module.id) {
        void updateBadge(data, module.id, siteId);
      }
    },
    siteId,
  );
  data.onDestroy = () => observer.off();
}

async function updateBadge(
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
