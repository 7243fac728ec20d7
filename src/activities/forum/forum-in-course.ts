import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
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
  const { id, afterlink } = module;
  const siteId = CoreSites.getCurrentSiteId();
  const show = () => {
    const get = () => ForumBadges.get(id, siteId);
    Object.defineProperty(data, 'extraBadge', { get, enumerable: true });
    if (afterlink === undefined) {
      void ForumBadges.askSite(id, siteId);
    } else {
      ForumBadges.set(id, siteId, unreadIn(afterlink));
    }
  };

  if (tracking === TRACKED_IF_WANTED) {
    void wantsTracking(siteId).then((isWanted) => isWanted && show());
  } else {
    show();
  }
}

/**
 * What stands beside forums, by account and module. Courses have new records after each refresh, and show the former ones again
 * when a section is closed and opened: all of them say the same.
 */
@Injectable({ providedIn: 'root' })
class ForumBadgesProvider {
  private readonly badges = new Map<string, string>();

  constructor() {
    CoreEvents.on(ADDON_MOD_FORUM_MARK_READ_EVENT, ({ moduleId, siteId }) => {
      if (this.badges.has(keyOf(moduleId, siteId))) {
        void this.askSite(moduleId, siteId);
      }
    });
  }

  get(cmId: number, siteId: string): string {
    return this.badges.get(keyOf(cmId, siteId)) ?? '';
  }

  set(cmId: number, siteId: string, unread = 0): void {
    const badge =
      unread > 0 ? Translate.instant('addon.mod_forum.unreadpostsnumber', { $a: unread }) : '';
    this.badges.set(keyOf(cmId, siteId), badge);
  }

  async askSite(cmId: number, siteId: string): Promise<void> {
    const readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST;
    const forum = await CoreUtils.ignoreErrors(
      AddonModForum.getForum(cmId, { siteId, readingStrategy }),
    );
    this.set(cmId, siteId, forum?.unreadpostscount);
  }
}

const ForumBadges = makeSingleton(ForumBadgesProvider);
const keyOf = (cmId: number, siteId: string) => `${siteId} ${cmId}`;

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
