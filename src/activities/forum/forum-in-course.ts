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

/** Shows beside a forum's name how many of its posts are new, until they are read. Nobody waits for what the site is asked. */
export function showUnreadPosts(
  data: CoreCourseModuleDisplayData,
  module: CoreCourseModuleData,
): void {
  const tracking = trackingOf(module);
  if (tracking === NOT_TRACKED) {
    return;
  }
  const siteId = CoreSites.getCurrentSiteId();
  const show = () => {
    if (module.afterlink) {
      data.extraBadge = badgeFor(unreadIn(module.afterlink));
    } else if (module.afterlink === undefined) {
      void updateBadge(data, module.id, siteId);
    }
    followReading(data, module.id, siteId);
  };

  if (tracking === TRACKED_IF_WANTED) {
    void wantsTracking(siteId).then((isWanted) => isWanted && show());
  } else {
    show();
  }
}

/** Ends with the record, not with what shows it: people close a section of the course, and open it again. */
function followReading(data: CoreCourseModuleDisplayData, cmId: number, siteId: string): void {
  const record = new WeakRef(data);
  const observer = CoreEvents.on(
    ADDON_MOD_FORUM_MARK_READ_EVENT,
    ({ moduleId }) => {
      const shown = record.deref();
      if (!shown) {
        observer.off();
      } else if (moduleId === cmId) {
        void updateBadge(shown, cmId, siteId);
      }
    },
    siteId,
  );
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

function trackingOf({ customdata = '' }: CoreCourseModuleData): number | undefined {
  const settings = CoreText.parseJSON<{ trackingtype?: number | string }>(customdata, {});

  return settings.trackingtype === undefined ? undefined : Number(settings.trackingtype);
}

/** Where their profile can't be read, what the site says of the forum counts. */
async function wantsTracking(siteId: string): Promise<boolean> {
  const userId = CoreSites.getCurrentSiteUserId();
  const profile = await CoreUtils.ignoreErrors(
    CoreUser.getProfile(userId, undefined, false, siteId),
  );

  return profile?.trackforums !== 0;
}

const badgeFor = (unread = 0) =>
  unread > 0 ? Translate.instant('addon.mod_forum.unreadpostsnumber', { $a: unread }) : '';
