/*
 * Reads badges from a site and marks stored answers as out of date. Each reading method has a
 * counterpart that expires the same function with the same parameters, and the two must be changed
 * together. The class holds no state of its own: its methods share one reader, and pages reach
 * them through the exported singleton.
 */
import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreFeatureReads } from '@/services/sites/feature-reads';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
} from '@/services/sites/read-options';
import type { AddonBadgesBadgeClass, AddonBadgesIssuedBadge } from './badges.contract';

/**
 * The update frequency applies to all three functions, so a stored list can lack a badge that was
 * earned lately.
 */
const reads = new CoreFeatureReads('AddonBadges', {
  updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_RARELY,
});

/** What people have earned on a site. */
@Injectable({ providedIn: 'root' })
export class AddonBadgesProvider {
  /** Somebody's badges of a course; of the whole site for 0. */
  async getUserBadges(
    courseId: number,
    userId: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonBadgesIssuedBadge[]> {
    const params = { courseid: courseId, userid: userId };

    return (await reads.read('core_badges_get_user_badges', params, options)).badges;
  }

  /** Anybody's badge. Sites know it since 4.5. */
  async getUserBadgeByHash(
    hash: string,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonBadgesIssuedBadge | undefined> {
    // The site answers with a list even for a single hash. An empty one gives undefined, which
    // callers have to deal with.
    return (await reads.read('core_badges_get_user_badge_by_hash', { hash }, options)).badges[0];
  }

  /** A badge that people can earn. */
  async getBadgeClass(
    id: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonBadgesBadgeClass> {
    return (await reads.read('core_badges_get_badge', { id }, options)).badge;
  }

  async invalidateUserBadges(courseId: number, userId: number, siteId?: string): Promise<void> {
    // The same names and values as in getUserBadges: after a read for course 5 and user 3,
    // expiring course 0 names another list.
    const params = { courseid: courseId, userid: userId };
    await reads.expire('core_badges_get_user_badges', params, siteId);
  }

  async invalidateUserBadgeByHash(hash: string, siteId?: string): Promise<void> {
    await reads.expire('core_badges_get_user_badge_by_hash', { hash }, siteId);
  }

  async invalidateBadgeClass(id: number, siteId?: string): Promise<void> {
    await reads.expire('core_badges_get_badge', { id }, siteId);
  }
}

export const AddonBadges = makeSingleton(AddonBadgesProvider);

/** Whether a badge no longer holds at this time, in seconds. */
export const isExpired = ({ dateexpire }: AddonBadgesIssuedBadge, now: number): boolean =>
  !!dateexpire && now >= dateexpire;
