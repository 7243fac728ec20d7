import { Injectable } from '@angular/core';
import { defer, Observable, switchMap } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { requireDone } from '@/services/sites/failures';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import type {
  CoreCourseCategoryRecord,
  CoreCourseRecord,
  CoreCourseSearchPage,
  CoreEnrolledCourseRecord,
} from './course.contract';

declare global {
  interface CoreEventsData {
    my_courses_updated: {
      courseId: number;
      course: CoreCourseRecord;
      action: string;
      state?: string;
      value?: boolean;
      siteId: string;
    };
  }
}

const USER_COURSES_KEY = 'CoreCourses:userCourses';
const SEARCHES_KEY = 'CoreCourses:searches';
/** Functions that also name the group of their stored answers. */
const NAVIGATION_OPTIONS = 'core_course_get_user_navigation_options';
const ADMINISTRATION_OPTIONS = 'core_course_get_user_administration_options';

const { FREQUENCY_RARELY, FREQUENCY_SOMETIMES } = CoreCacheUpdateFrequency;

/** The courses of a site: the person's own ones, and all those that can be found. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesProvider {
  /** A course of the person has changed: `action` tells how. */
  static readonly EVENT_MY_COURSES_UPDATED = 'my_courses_updated';
  static readonly ACTION_STATE_CHANGED = 'state_changed';
  /** They take part in one more course. */
  static readonly ACTION_ENROL = 'enrol';
  static readonly STATE_FAVOURITE = 'favourite';
  static readonly STATE_HIDDEN = 'hidden';

  constructor() {
    // Lists show the change in place; what they read next shows it too.
    CoreEvents.on(CoreCoursesProvider.EVENT_MY_COURSES_UPDATED, ({ siteId }) =>
      this.invalidateUserCourses(siteId),
    );
  }

  // The person's own courses.

  async getUserCourses(
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreEnrolledCourseRecord[]> {
    const site = await CoreSites.getSite(options.siteId);

    return site.read('core_course_get_user_courses', {}, userCoursesPreSets(options));
  }

  /** The same in steps: what is stored, then the site's answer if it differs. */
  getUserCoursesObservable(
    options: CoreSitesCommonWSOptions = {},
  ): Observable<CoreEnrolledCourseRecord[]> {
    return defer(() => CoreSites.getSite(options.siteId)).pipe(
      switchMap((site) =>
        site.readObservable('core_course_get_user_courses', {}, userCoursesPreSets(options)),
      ),
    );
  }

  /** One of the person's courses. Fails when they don't take part in it. */
  async getUserCourse(
    courseId: number,
    preferCache = false,
    siteId?: string,
  ): Promise<CoreEnrolledCourseRecord> {
    const readingStrategy = preferCache ? CoreSitesReadingStrategy.CACHE_FIRST : undefined;
    const courses = await this.getUserCourses({ siteId, readingStrategy });

    return courses.find(({ id }) => id === courseId) ?? failNotFound();
  }

  async invalidateUserCourses(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(USER_COURSES_KEY);
  }

  /** Puts a course among the person's favourites, or takes it out. */
  async setFavouriteCourse(courseId: number, favourite: boolean, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('core_course_set_favourite', { courseid: courseId, favourite }));
    await keepChange(site, courseId, { isfavourite: favourite });
  }

  /** Hides a course from the person's overview, or shows it there again. */
  async setCourseHidden(courseId: number, hidden: boolean, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    const preference = `block_myoverview_hidden_course_${courseId}`;
    await CoreUser.updateUserPreference(preference, hidden ? '1' : undefined, site.id);
    await keepChange(site, courseId, { hidden });
  }

  /** Which pages of their courses the person may open, by course and name. */
  async getUserNavigationOptions(
    courseIds: number[],
    options: CoreSitesCommonWSOptions = {},
  ): Promise<Record<number, Record<string, boolean>>> {
    return this.readUserOptions(NAVIGATION_OPTIONS, courseIds, options);
  }

  async invalidateUserNavigationOptions(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(NAVIGATION_OPTIONS);
  }

  /** What the person may change in their courses, by course and name. */
  async getUserAdministrationOptions(
    courseIds: number[],
    options: CoreSitesCommonWSOptions = {},
  ): Promise<Record<number, Record<string, boolean>>> {
    return this.readUserOptions(ADMINISTRATION_OPTIONS, courseIds, options);
  }

  async invalidateUserAdministrationOptions(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(ADMINISTRATION_OPTIONS);
  }

  // All courses of the site.

  /** The course whose field ("id", "shortname") has this value. Fails when there is none. */
  async getCourseByField(
    field: string,
    value: string | number,
    siteId?: string,
  ): Promise<CoreCourseRecord> {
    const [course] = await this.getCoursesByField(field, value, { siteId });

    return course ?? failNotFound();
  }

  /** The courses whose field has this value; "ids" takes several, separated by commas. Without a field, all. */
  async getCoursesByField(
    field = '',
    value: string | number = '',
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCourseRecord[]> {
    const site = await CoreSites.getSite(options.siteId);

    return site.read(
      'core_course_get_courses_by_field',
      field ? { field, value: String(value) } : {},
      {
        cacheKey: coursesByFieldKey(field, value),
        updateFrequency: FREQUENCY_SOMETIMES,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
  }

  async invalidateCoursesByField(
    field = '',
    value: string | number = '',
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(coursesByFieldKey(field, value));
  }

  /** The courses with all these words, from page 0 on; with `onlyEnrolled`, only those of the person. */
  async searchCourses(
    text: string,
    { page = 0, perPage = 20, onlyEnrolled = false } = {},
    siteId?: string,
  ): Promise<CoreCourseSearchPage> {
    const site = await CoreSites.getSite(siteId);

    return site.read(
      'core_course_search_courses',
      { text, page, perpage: perPage, onlyenrolled: onlyEnrolled },
      { cacheKey: SEARCHES_KEY },
    );
  }

  async invalidateSearches(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(SEARCHES_KEY);
  }

  /** The category and those inside it; with `addSubcategories`, at every depth. 0 is the top. */
  async getCategories(
    categoryId: number,
    addSubcategories = false,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCourseCategoryRecord[]> {
    const site = await CoreSites.getSite(options.siteId);

    return site.read(
      'core_course_get_categories',
      { categoryid: categoryId, addsubcategories: addSubcategories },
      {
        cacheKey: categoriesKey(categoryId, addSubcategories),
        updateFrequency: FREQUENCY_RARELY,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );
  }

  async invalidateCategories(
    categoryId: number,
    addSubcategories = false,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    await site.invalidateWsCacheForKey(categoriesKey(categoryId, addSubcategories));
  }

  /** Tells the site that the person looks at a page of theirs: "dashboard" or "my". */
  async logView(page: string, siteId?: string): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('core_my_view_page', { page }));
  }

  // What sites can switch off.

  async isMyCoursesDisabled(siteId?: string): Promise<boolean> {
    return this.isMyCoursesDisabledInSite(await CoreSites.getSite(siteId));
  }

  isMyCoursesDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return isDisabled('CoreMainMenuDelegate_CoreCoursesMyCourses', site);
  }

  isSearchCoursesDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return isDisabled('NoDelegate_CoreCourseSearch', site);
  }

  /** Whether single courses can't be kept on the device. */
  isDownloadCourseDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.isOfflineDisabled() || isDisabled('NoDelegate_CoreCourseDownload', site);
  }

  /** Whether all courses can't be kept on the device at once. */
  isDownloadCoursesDisabledInSite(site = CoreSites.getCurrentSite()): boolean {
    return !!site?.isOfflineDisabled() || isDisabled('NoDelegate_CoreCoursesDownload', site);
  }

  private async readUserOptions(
    wsFunction: typeof NAVIGATION_OPTIONS | typeof ADMINISTRATION_OPTIONS,
    courseIds: number[],
    { siteId, readingStrategy }: CoreSitesCommonWSOptions,
  ): Promise<Record<number, Record<string, boolean>>> {
    const site = await CoreSites.getSite(siteId);
    const entries = await site.read(
      wsFunction,
      { courseids: courseIds },
      {
        cacheKey: wsFunction,
        updateFrequency: FREQUENCY_SOMETIMES,
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );

    return Object.fromEntries(entries.map(({ courseid, options }) => [courseid, options]));
  }
}

export const CoreCourses = makeSingleton(CoreCoursesProvider);

const userCoursesPreSets = ({ readingStrategy }: CoreSitesCommonWSOptions) => ({
  cacheKey: USER_COURSES_KEY,
  ...CoreSites.getReadingStrategyPreSets(readingStrategy),
});

const coursesByFieldKey = (field: string, value: string | number) =>
  `CoreCourses:byField:${field}:${value}`;

const categoriesKey = (categoryId: number, addSubcategories: boolean) =>
  `CoreCourses:categories:${categoryId}:${addSubcategories}`;

/** What is stored has the change, should the connection end. Else the site is asked. */
async function keepChange(
  site: CoreSite,
  courseId: number,
  change: Partial<CoreEnrolledCourseRecord>,
): Promise<void> {
  await CoreUtils.ignoreErrors(
    site.updateAnswers('core_course_get_user_courses', {}, (courses) =>
      courses.map((course) => (course.id === courseId ? { ...course, ...change } : course)),
    ),
  );
  await site.invalidateWsCacheForKey(USER_COURSES_KEY);
}

function isDisabled(feature: string, site?: CoreSite): boolean {
  return site?.isFeatureDisabled(feature) ?? false;
}

function failNotFound(): never {
  throw new CoreError(Translate.instant('core.courses.notfound'));
}
