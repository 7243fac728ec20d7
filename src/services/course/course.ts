import { Injectable } from '@angular/core';
import { defer, type Observable, switchMap } from 'rxjs';

import { makeSingleton } from '@/platform/singleton';
import {
  ALL_COURSES_CLEARED,
  announceCourse,
  followModules,
  forgetAllDownloads,
  getStoredCourseIds,
  readCourseStatus,
} from '@/services/downloads/courses';
import { WholeCourses } from '@/services/downloads/whole-courses';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  CoreCacheUpdateFrequency,
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreLogger } from '@/services/util/logger';
import { COMPLETION_UPDATED, PROGRESS_UPDATED } from './completion-events';
import type {
  CoreCourseBlockRecord,
  CoreCourseModuleCompletionRecord,
  CoreCourseModuleFile,
  CoreCourseModuleGradeInfo,
} from './course.contract';
import type {
  CoreCourseModuleBasicInfo,
  CoreCourseModuleData,
  CoreCourseSectionData,
} from './course-data';
import { CoreCourses } from './courses';
import { type CoreCourseLastViewedModule, getLastViewed, storeLastViewed } from './last-viewed';
import { hasOwnIcon, MODULE_ICONS_PATH, nameOfType, ownIconOf } from './module-types';
import { moduleKey, readModule, readModuleByInstance } from './modules';
import { modulesOf, observeSections, readSections, sectionsKey } from './sections';

/** The path of courses in a site: "course/12". */
export const CORE_COURSE_PAGE_NAME = 'course';
/** That of the site's front page, which is a course too: a tab of the home screen. */
export const CORE_SITE_HOME_PATH = 'home/site';
/** The page of a course, below its path. */
export const CORE_COURSE_INDEX_PAGE_NAME = ':courseId';
/** Its first tab, below the page of the course. */
export const CORE_COURSE_CONTENTS_PAGE_NAME = 'contents';
/** The route of a course's contents in a tab of the main menu. */
export const CORE_COURSE_CONTENTS_PATH = `${CORE_COURSE_PAGE_NAME}/${CORE_COURSE_INDEX_PAGE_NAME}/${CORE_COURSE_CONTENTS_PAGE_NAME}`;

/** The component of reminders that the pages of activities set for their dates. */
export const CORE_COURSE_MODULE_REMINDERS = 'CoreCourseModule';

/** What is in a course: its sections and modules, what somebody has done there, and what the device keeps of it. */
@Injectable({ providedIn: 'root' })
export class CoreCourseProvider {
  static readonly ALL_SECTIONS_ID = -2;
  /** The course id of `COURSE_STATUS_CHANGED` when the states of all courses have been cleared. */
  static readonly ALL_COURSES_CLEARED = ALL_COURSES_CLEARED;
  static readonly PROGRESS_UPDATED = PROGRESS_UPDATED;
  /** A module was completed by what somebody did. */
  static readonly COMPLETION_UPDATED = COMPLETION_UPDATED;

  private readonly logger = CoreLogger.getInstance('CoreCourseProvider');

  /** From now on, courses are announced whose activities come to this device, or go. */
  initialize(): void {
    followModules();
  }

  // Sections.

  /** The sections of a course with all that is in them. */
  async getSections(
    courseId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCourseSectionData[]> {
    const site = await CoreSites.getSite(options.siteId);

    return readSections(site, courseId, options.readingStrategy);
  }

  /** The same in steps: what is stored, then the site's answer if it differs. */
  getSectionsObservable(
    courseId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Observable<CoreCourseSectionData[]> {
    return defer(() => CoreSites.getSite(options.siteId)).pipe(
      switchMap((site) => observeSections(site, courseId, options.readingStrategy)),
    );
  }

  /** All modules of the sections and of those inside them, in the order shown. */
  getSectionsModules(sections: CoreCourseSectionData[]): CoreCourseModuleData[] {
    return modulesOf(sections);
  }

  async invalidateSections(courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(sectionsKey(courseId));
  }

  /** The blocks beside the contents of a course. */
  async getCourseBlocks(
    courseId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCourseBlockRecord[]> {
    const site = await CoreSites.getSite(options.siteId);
    const { blocks } = await site.read(
      'core_block_get_course_blocks',
      { courseid: courseId },
      {
        cacheKey: blocksKey(courseId),
        updateFrequency: CoreCacheUpdateFrequency.FREQUENCY_RARELY,
        ...CoreSites.getReadingStrategyPreSets(options.readingStrategy),
      },
    );

    return blocks;
  }

  async invalidateCourseBlocks(courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(blocksKey(courseId));
  }

  /** Whether the course lets its modules stand indented. */
  async isCourseIndentationEnabled(site: CoreSite, courseId: number): Promise<boolean> {
    const { indentation = true } = await CoreCourses.getCourseByField('id', courseId, site.id);

    return indentation;
  }

  // Modules.

  /** A module by its course module id. With its course, it is also found offline when it was never opened. */
  async getModule(
    cmId: number,
    courseId?: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCourseModuleData> {
    const site = await CoreSites.getSite(options.siteId);

    return readModule(site, cmId, { courseId, strategy: options.readingStrategy });
  }

  /** The ids that lead to a module. */
  async getModuleBasicInfo(
    cmId: number,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCourseModuleBasicInfo> {
    const site = await CoreSites.getSite(options.siteId);

    return readModule(site, cmId, { strategy: options.readingStrategy });
  }

  /** The same for an activity's own id. */
  async getModuleBasicInfoByInstance(
    instanceId: number,
    modName: string,
    options: CoreSitesCommonWSOptions = {},
  ): Promise<CoreCourseModuleBasicInfo> {
    const site = await CoreSites.getSite(options.siteId);

    return readModuleByInstance(site, instanceId, modName, { strategy: options.readingStrategy });
  }

  /** How a module is graded; nothing for those who don't grade it. */
  async getModuleBasicGradeInfo(
    cmId: number,
    siteId?: string,
  ): Promise<CoreCourseModuleGradeInfo | undefined> {
    return (await readModule(await CoreSites.getSite(siteId), cmId)).gradeinfo;
  }

  /** The files of a module. Some sites leave out the list where there are none. */
  async getModuleContents(
    module: Pick<CoreCourseModuleData, 'id' | 'course'>,
    courseId = module.course,
    options?: CoreSitesCommonWSOptions,
  ): Promise<CoreCourseModuleFile[]> {
    const { contents = [] } = await this.getModule(module.id, courseId, options);

    return contents;
  }

  /** Makes sure that the record has the files of its module; with `SERVER_ONLY`, those of now. */
  async loadModuleContents(
    module: CoreCourseModuleData,
    courseId?: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<void> {
    if (!module.contents || options?.readingStrategy === CoreSitesReadingStrategy.SERVER_ONLY) {
      module.contents = await this.getModuleContents(module, courseId, options);
    }
  }

  async invalidateModule(cmId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(moduleKey(cmId));
  }

  /** Whether a module has a page of its own. A text between others has none. */
  moduleHasView(module: Pick<CoreCourseModuleData, 'url'>): boolean {
    return !!module.url;
  }

  // Types of modules.

  /** The name of a type such as "forum", else the fallback, else what the site calls it. */
  translateModuleName(modname: string, fallback?: string): string {
    return nameOfType(modname, fallback);
  }

  /** The picture of a module: the site's, that of its file type, or the app's own for its type. */
  getModuleIconSrc(modname: string, modicon?: string, mimetypeIcon?: string): string {
    return modicon || mimetypeIcon || ownIconOf(modname);
  }

  /** The folder of the app's own pictures of module types. */
  getModuleIconsPath(): string {
    return MODULE_ICONS_PATH;
  }

  /** Whether the app has a picture of its own for the type. */
  isCoreModule(modname: string): boolean {
    return hasOwnIcon(modname);
  }

  // What somebody does in a course.

  /** Tells the site that the person looks at the course, or at one of its sections alone; later without a connection. */
  async logView(courseId: number, sectionNumber?: number, siteId?: string): Promise<void> {
    const section = sectionNumber === undefined ? {} : { section: sectionNumber };
    const params = { courseid: courseId, ...section };
    const { CoreCourseLogHelper } = await import('./log-helper');
    await CoreCourseLogHelper.log('core_course_view_course', params, { siteId });
  }

  /** Remembers on this device which module the person looked at last in the course. */
  async storeModuleViewed(
    courseId: number,
    cmId: number,
    options: { sectionId?: number; siteId?: string } = {},
  ): Promise<void> {
    const { sectionId = null, siteId = CoreSites.getCurrentSiteId() } = options;
    await storeLastViewed(siteId, { courseId, cmId, sectionId });
  }

  /** The module that the person looked at last in the course, if any. */
  getLastModuleViewed(
    courseId: number,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<CoreCourseLastViewedModule | undefined> {
    return getLastViewed(siteId, courseId);
  }

  /** Looks whether what the person did has completed a module, for all who show that. Never fails. */
  async checkModuleCompletion(
    courseId: number,
    completion?: CoreCourseModuleCompletionRecord,
  ): Promise<void> {
    const site = CoreSites.getCurrentSite();
    if (!site || !completion?.istrackeduser || !completion.isautomatic || completion.state) {
      return;
    }
    try {
      const { checkCompletion } = await import('./completion');
      await checkCompletion(site, courseId, completion);
    } catch (error) {
      this.logger.debug('The completion could not be checked', error);
    }
  }

  /** Whether the page shown is that of the course, whichever of its tabs. */
  currentViewIsCourse(courseId: number): boolean {
    const route = CoreNavigator.getCurrentRoute({ routeData: { isCourseIndex: true } });

    return !!route && CoreNavigator.getRouteNumberParam('courseId', { route }) === courseId;
  }

  /** Shows a tab of the course that is open; without a name its contents, at the section of the parameters. */
  selectCourseTab(
    name?: string,
    params: { sectionId?: number; sectionNumber?: number } = {},
  ): void {
    CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { ...params, ...(name && { name }) });
  }

  // What the device keeps of courses.

  /** How much of the course is on this device. */
  getCourseStatus(courseId: number): Promise<DownloadStatus> {
    return readCourseStatus(courseId);
  }

  /** Notes whether somebody wants the course as a whole. How much of it is there, its modules tell. */
  async setCourseStatus(
    courseId: number,
    status: DownloadStatus,
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    await (status === DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED
      ? WholeCourses.delete(siteId, courseId)
      : WholeCourses.add(siteId, courseId));
    await announceCourse(siteId, courseId);
  }

  /** The state after a download that was cut off: what was there before it. */
  async setCoursePreviousStatus(courseId: number): Promise<DownloadStatus> {
    await announceCourse(CoreSites.getCurrentSiteId(), courseId);

    return readCourseStatus(courseId);
  }

  /** For those who delete all that the device keeps of a site's courses. */
  async clearAllCoursesStatus(siteId = CoreSites.getCurrentSiteId()): Promise<void> {
    await forgetAllDownloads(siteId);
  }

  /** The courses of which the device keeps something. */
  getDownloadedCourseIds(siteId = CoreSites.getCurrentSiteId()): Promise<number[]> {
    return getStoredCourseIds(siteId);
  }
}

export const CoreCourse = makeSingleton(CoreCourseProvider);

const blocksKey = (courseId: number) => `CoreCourse:blocks:${courseId}`;
