import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourses } from '@/services/course/courses';
import { requireDone } from '@/services/sites/failures';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type {
  CoreCourseGradeRecord,
  CoreGradeItemRecord,
  CoreGradesTable,
} from './grades.contract';

const COURSES_KEY = 'CoreGrades:courses';
/** Teachers grade elsewhere, also a moment ago: stored grades only serve when the site can't be asked. */
const NEWEST = { getNewest: true };

/** What people have got for their work, as the site tells it. */
@Injectable({ providedIn: 'root' })
export class CoreGradesProvider {
  /** Whether the person can see grades in the course. */
  async isPluginEnabledForCourse(courseId: number, siteId?: string): Promise<boolean> {
    const site = await CoreSites.getSite(siteId);
    if (!courseId || !site.wsAvailable('gradereport_user_get_grades_table')) {
      return false;
    }
    const options = await CoreCourses.getUserNavigationOptions([courseId], { siteId: site.id });

    return !!options[courseId]?.['grades'];
  }

  /** Whether the person sees the grades of the others in the course. */
  async canSeeAllGrades(courseId: number, siteId?: string): Promise<boolean> {
    const options = await CoreCourses.getUserAdministrationOptions([courseId], { siteId });

    return !!options[courseId]?.['gradeothers'];
  }

  // The grades of one person in a course.

  async getCourseGradesTable(
    courseId: number,
    userId?: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreGradesTable> {
    const site = await CoreSites.getSite(options.siteId);
    const userid = userId || site.getUserId();

    return site.read(
      'gradereport_user_get_grades_table',
      { courseid: courseId, userid },
      {
        cacheKey: tableKey(courseId, userid),
        ...NEWEST,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
  }

  async invalidateCourseGradesData(
    courseId: number,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(tableKey(courseId, userId || site.getUserId()));
  }

  /** The person's grades one by one, with what those need to know who change them. */
  async getGradeItems(
    courseId: number,
    userId?: number,
    siteId?: string,
  ): Promise<CoreGradeItemRecord[]> {
    const site = await CoreSites.getSite(siteId);
    const userid = userId || site.getUserId();

    return site.read(
      'gradereport_user_get_grade_items',
      { courseid: courseId, userid },
      { cacheKey: itemsKey(courseId, userid), ...NEWEST },
    );
  }

  async invalidateGradeItems(courseId: number, userId?: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(itemsKey(courseId, userId || site.getUserId()));
  }

  /** Tells the site that the grades are looked at. */
  async logCourseGradesView(courseId: number, userId: number, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const params = { courseid: courseId, userid: userId };
    requireDone(await site.write('gradereport_user_view_grade_report', params));
  }

  // The person's own grade in each course.

  async getCoursesGrades(options: CoreSitesCommonWSOptions = {}): Promise<CoreCourseGradeRecord[]> {
    const site = await CoreSites.getSite(options.siteId);

    return site.read(
      'gradereport_overview_get_course_grades',
      {},
      {
        cacheKey: COURSES_KEY,
        ...NEWEST,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
  }

  async invalidateCoursesGradesData(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(COURSES_KEY);
  }

  async logCoursesGradesView(siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('gradereport_overview_view_grade_report', {}));
  }
}

export const CoreGrades = makeSingleton(CoreGradesProvider);

const tableKey = (courseId: number, userId: number) => `CoreGrades:table:${courseId}:${userId}`;
const itemsKey = (courseId: number, userId: number) => `CoreGrades:items:${courseId}:${userId}`;
