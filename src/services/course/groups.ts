import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import type { CoreActivityGroups, CoreGroup } from './groups.contract';

/** The groups that somebody may choose from in an activity. */
export interface CoreGroupInfo {
  /** The entry with the id 0 stands for all participants. */
  groups: CoreGroup[];
  separateGroups: boolean;
  visibleGroups: boolean;
  defaultGroupId: number;
}

/** The groups of courses, and how activities keep them apart. */
@Injectable({ providedIn: 'root' })
export class CoreGroupsProvider {
  static readonly NOGROUPS = 0;
  static readonly SEPARATEGROUPS = 1;
  static readonly VISIBLEGROUPS = 2;

  /**
   * What a choice of groups needs. "All participants" is offered to those who may see them; with `addAllParts` also to
   * others, who then see all of their own groups together.
   */
  async getActivityGroupInfo(
    cmId: number,
    addAllParts = true,
    siteId?: string,
  ): Promise<CoreGroupInfo> {
    const { groupmode, groups, canaccessallgroups } = await this.read(cmId, undefined, siteId);
    const separateGroups = groupmode === CoreGroupsProvider.SEPARATEGROUPS;
    const visibleGroups = groupmode === CoreGroupsProvider.VISIBLEGROUPS;
    if (!(separateGroups || visibleGroups) || !groups.length) {
      return { groups: [], separateGroups, visibleGroups, defaultGroupId: 0 };
    }

    const hasAll = visibleGroups || canaccessallgroups || addAllParts;
    const all = { id: 0, name: Translate.instant('core.allparticipants') };

    return {
      groups: hasAll ? [all, ...groups] : groups,
      separateGroups,
      visibleGroups,
      defaultGroupId: hasAll ? 0 : groups[0].id,
    };
  }

  /** The group, when it is one of the list; else the one to begin with. */
  validateGroupId(groupId: number | undefined, { groups, defaultGroupId }: CoreGroupInfo): number {
    return groups.some(({ id }) => id === groupId) ? groupId! : defaultGroupId;
  }

  /** One of the modes above. */
  async getActivityGroupMode(cmId: number, siteId?: string): Promise<number> {
    return (await this.read(cmId, undefined, siteId)).groupmode;
  }

  /** The groups in which somebody may take part in an activity. */
  async getActivityAllowedGroups(
    cmId: number,
    userId?: number,
    siteId?: string,
  ): Promise<{ groups: CoreGroup[] }> {
    const { groups } = await this.read(cmId, userId, siteId);

    return { groups };
  }

  /** The groups of a course that the person belongs to. */
  async getUserGroupsInCourse(courseId: number, siteId?: string): Promise<CoreGroup[]> {
    const site = await CoreSites.getSite(siteId);
    const cacheKey = `CoreGroups:course:${courseId}`;

    return (await site.read('core_group_get_user_groups', { courseid: courseId }, { cacheKey }))
      .groups;
  }

  async invalidateActivityGroupInfo(cmId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(keyOf(cmId));
  }

  async invalidateActivityGroupMode(cmId: number, siteId?: string): Promise<void> {
    await this.invalidateActivityGroupInfo(cmId, siteId);
  }

  async invalidateActivityAllowedGroups(cmId: number, siteId?: string): Promise<void> {
    await this.invalidateActivityGroupInfo(cmId, siteId);
  }

  private async read(
    cmid: number,
    userid: number | undefined,
    siteId: string | undefined,
  ): Promise<CoreActivityGroups> {
    const site = await CoreSites.getSite(siteId);
    const params = { cmid, ...(userid && { userid }) };

    return site.read('core_group_get_activity_groups', params, { cacheKey: keyOf(cmid) });
  }
}

export const CoreGroups = makeSingleton(CoreGroupsProvider);

const keyOf = (cmId: number) => `CoreGroups:activity:${cmId}`;
