import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreActivityProvider } from '@/services/course/activity-provider';
import { CoreCourse } from '@/services/course/course';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import type { AddonModLtiLaunchData, AddonModLtiRecord } from './lti.contract';

/** The owner of the stored answers about tools. */
export const ADDON_MOD_LTI_COMPONENT = 'mod_lti';

/** External tools: activities on other sites, which sign people in. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiProvider implements CoreActivityProvider {
  readonly modName = 'lti';
  readonly component = ADDON_MOD_LTI_COMPONENT;

  async isPluginEnabled(siteId?: string): Promise<boolean> {
    return (await CoreSites.getSite(siteId)).wsAvailable('mod_lti_get_launch_data');
  }

  async getLti(courseId: number, cmId: number, siteId?: string): Promise<AddonModLtiRecord> {
    const site = await CoreSites.getSite(siteId);
    const { tools } = await site.read(
      'mod_lti_get_tools_by_courses',
      { courseids: [courseId] },
      { cacheKey: toolsKey(courseId), component: ADDON_MOD_LTI_COMPONENT },
    );
    const tool = tools.find(({ cmid }) => cmid === cmId);
    if (!tool) {
      throw new CoreError(Translate.instant('core.course.modulenotfound'));
    }

    return tool;
  }

  /** Signed by the site each time, so it is never stored. */
  async getLaunchData(toolid: number): Promise<AddonModLtiLaunchData> {
    return CoreSites.getRequiredCurrentSite().write(
      'mod_lti_get_launch_data',
      { toolid },
      { onlyAsks: true },
    );
  }

  /** Has the stored answers about all tools of a course expire. */
  async invalidateLti(courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(toolsKey(courseId));
  }

  async invalidateContent(cmId: number, courseId: number, siteId?: string): Promise<void> {
    await Promise.all([
      this.invalidateLti(courseId, siteId),
      CoreCourse.invalidateModule(cmId, siteId),
    ]);
  }

  /** Tells the site that the person has opened the tool, which may complete it. */
  async logView(toolid: number, courseId: number): Promise<void> {
    await CoreCourseLogHelper.log('mod_lti_view_tool', { toolid }, { courseId });
  }
}

export const AddonModLti = makeSingleton(AddonModLtiProvider);

const toolsKey = (courseId: number) => `AddonModLti:tools:${courseId}`;
