import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import {
  CoreCourseModuleDelegate,
  type CoreCourseModuleNavigationOptions,
} from '@/services/delegates/courses/course-module-delegate';
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreNavigator, type CoreSiteNavigationOptions } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { toggleCompletion } from './completion';
import { CORE_COURSE_PAGE_NAME, CoreCourse } from './course';
import {
  deleteCourseDownload,
  downloadCourse,
  planCourseDownload,
  runningDownloadOf,
} from './course-download';
import type { CoreCourseModuleCompletionRecord, CoreCourseRecord } from './course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from './course-data';
import { CoreCourses } from './courses';
import { findSection, flattenSections, sectionContentIsModule } from './sections';

/** The path of a site's front page, which is a course too. */
export const CORE_SITE_HOME_PATH = 'home/site';

export interface CoreCourseOpenModuleOptions {
  sectionId?: number;
  modNavOptions?: CoreCourseModuleNavigationOptions;
}

/** How a course's download is shown. The service that downloads changes the record in place. */
export interface CoreCoursePrefetchStatusInfo {
  status: DownloadStatus;
  icon: string;
  /** The key of the button's text. */
  statusTranslatable: string;
  loading: boolean;
}

/** What screens do with courses and their modules. */
@Injectable({ providedIn: 'root' })
export class CoreCourseHelperProvider {
  // Sections.

  /** Adds to each module how it is shown, in place, and to each section whether there is anything to show. */
  async addHandlerDataForModules(
    sections: CoreCourseSectionData[],
    courseId: number,
    _completionStatus?: unknown,
    _courseName?: string,
    forCoursePage = false,
  ): Promise<{ sections: CoreCourseSectionData[]; hasContent: boolean }> {
    const addTo = async (section: CoreCourseSectionData): Promise<void> => {
      await Promise.all(
        section.contents.map(async (entry) => {
          if (!sectionContentIsModule(entry)) {
            return addTo(entry);
          }
          entry.handlerData = await CoreCourseModuleDelegate.getModuleDataFor(
            entry.modname,
            entry,
            courseId,
            section.id,
            forCoursePage,
          );
        }),
      );
      section.hasContent =
        !!(section.summary || section.availabilityinfo) ||
        section.contents.some((entry) =>
          sectionContentIsModule(entry) ? entry.visibleoncoursepage !== 0 : entry.hasContent,
        );
    };
    await Promise.all(sections.map(addTo));

    return { sections, hasContent: sections.some(({ hasContent }) => hasContent) };
  }

  /** The sections and those inside them, each before what it holds. */
  flattenSections<Section extends CoreCourseSectionData>(sections: Section[]): Section[] {
    return flattenSections(sections);
  }

  /** The section with this id, at any depth, and the sections around it, from the outermost on. */
  findSection<Section extends CoreCourseSectionData>(
    sections: Section[],
    { id }: { id: number },
  ): { section?: Section; parents: Section[] } {
    return findSection(sections, id);
  }

  /** Whether the course doesn't list the section, though its modules can be opened. */
  isSectionStealth({ hiddenbynumsections }: CoreCourseSectionData): boolean {
    return !!hiddenbynumsections;
  }

  canUserViewModule(
    module: Pick<CoreCourseModuleData, 'uservisible'>,
    section?: Pick<CoreCourseSectionData, 'uservisible'>,
  ): boolean {
    return module.uservisible !== false && section?.uservisible !== false;
  }

  // Ways to a module.

  /** Opens a module from anywhere, on the site's account; one without a page is shown in its course. */
  async navigateToModule(
    cmId: number,
    options: CoreCourseOpenModuleOptions & { courseId?: number; siteId?: string } = {},
  ): Promise<void> {
    const { courseId, modNavOptions, siteId = CoreSites.getCurrentSiteId() } = options;
    const wasLeft = watchAccount(siteId);
    const module = await CoreCourse.getModule(cmId, courseId, undefined, false, false, siteId);
    if (wasLeft()) {
      return;
    }

    const sectionId = options.sectionId ?? module.section;
    const course = { id: module.course };
    if (!CoreSites.isCurrentSite(siteId)) {
      // The course opens the module, once the account has its handlers.
      await this.openCourse(course, { params: { module, sectionId, modNavOptions }, siteId });
    } else if (CoreCourse.moduleHasView(module) && this.canUserViewModule(module)) {
      await this.openModule(module, course.id, { sectionId, modNavOptions });
    } else {
      await this.openCourse(course, { params: { sectionId }, siteId });
    }
  }

  /** The same for an activity's own id. */
  async navigateToModuleByInstance(
    instanceId: number,
    modName: string,
    options: CoreCourseOpenModuleOptions & { courseId?: number; siteId?: string } = {},
  ): Promise<void> {
    const siteId = options.siteId ?? CoreSites.getCurrentSiteId();
    const { id, course, section } = await CoreCourse.getModuleBasicInfoByInstance(
      instanceId,
      modName,
      { siteId, readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST },
    );

    await this.navigateToModule(id, {
      ...options,
      courseId: course,
      sectionId: section,
      siteId,
    });
  }

  /** Opens a module of the current site as a tap on it does. */
  async openModule(
    module: CoreCourseModuleData,
    courseId: number,
    { sectionId, modNavOptions }: CoreCourseOpenModuleOptions = {},
  ): Promise<void> {
    const wasLeft = watchAccount(CoreSites.getCurrentSiteId());
    module.handlerData ??= await CoreCourseModuleDelegate.getModuleDataFor(
      module.modname,
      module,
      courseId,
      sectionId,
    );
    if (!wasLeft()) {
      module.handlerData.action?.(new Event('click'), module, courseId, modNavOptions);
    }
  }

  /** Has taps on the component's reminders open their module: the notification's data holds its `cmId`. */
  registerModuleReminderClick(component: string): void {
    CoreLocalNotifications.registerClick(component, async ({ siteId, data = {} }) => {
      try {
        await this.navigateToModule(Number(data['cmId']), { siteId });
      } catch (error) {
        await CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
      }
    });
  }

  // Ways to a course.

  /** The course as the person takes part in it, else as everybody may see it. */
  async getCourse(
    courseId: number,
    siteId?: string,
  ): Promise<{ enrolled: boolean; course: CoreCourseRecord }> {
    const { id } = await CoreSites.getSite(siteId);
    const course = await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(courseId, false, id));

    return course
      ? { enrolled: true, course }
      : { enrolled: false, course: await CoreCourses.getCourseByField('id', courseId, id) };
  }

  /** The course that a download needs, or nothing when it can't be read. */
  async getCourseInfo(courseId: number): Promise<CoreCourseRecord | undefined> {
    return (await CoreUtils.ignoreErrors(this.getCourse(courseId)))?.course;
  }

  /** Opens the page of a course. That page reads what the record lacks. */
  async openCourse(
    course: { id: number } & Partial<CoreCourseRecord>,
    options: Pick<CoreSiteNavigationOptions, 'params' | 'siteId'> = {},
  ): Promise<void> {
    const site = await CoreSites.getSite(options.siteId);
    const isSiteHome = course.id === site.getSiteHomeId();
    const path = isSiteHome ? CORE_SITE_HOME_PATH : `${CORE_COURSE_PAGE_NAME}/${course.id}`;
    const params = { ...(course.fullname && { course }), ...options.params };
    await CoreNavigator.navigateToSitePath(path, { params, siteId: site.id });
  }

  /** The same for a course of which only the id is known. */
  async getAndOpenCourse(
    courseId: number,
    params?: CoreSiteNavigationOptions['params'],
    siteId = CoreSites.getCurrentSiteId(),
  ): Promise<void> {
    const wasLeft = watchAccount(siteId);
    const { course } = await this.getCourse(courseId, siteId);
    if (!wasLeft()) {
      await this.openCourse(course, { params, siteId });
    }
  }

  /** Opens what the course tells about itself to those who don't take part yet. */
  async openCourseSummary(course: CoreCourseRecord): Promise<void> {
    const path = `${CORE_COURSE_PAGE_NAME}/${course.id}/summary`;
    await CoreNavigator.navigateToSitePath(path, { params: { course } });
  }

  /** Whether the person sees the course as a guest: without taking part. */
  async courseUsesGuestAccessInfo(
    courseId: number,
    siteId?: string,
  ): Promise<{ guestAccess: boolean }> {
    const site = await CoreSites.getSite(siteId);
    if (courseId === site.getSiteHomeId() || site.isAdmin()) {
      return { guestAccess: false };
    }
    const options = { siteId: site.id };
    const courses = await CoreUtils.ignoreErrors(CoreCourses.getUserCourses(options));
    if (!courses || courses.some(({ id }) => id === courseId)) {
      return { guestAccess: false };
    }
    const course = await CoreUtils.ignoreErrors(
      CoreCourses.getCourseByField('id', courseId, site.id),
    );

    return { guestAccess: !!course?.enrollmentmethods?.includes('guest') };
  }

  // Completion.

  /** Marks a module as done, or as not done if it was. The record changes once the site has taken it. */
  async changeManualCompletion(
    completion: CoreCourseModuleCompletionRecord,
    siteId?: string,
  ): Promise<void> {
    await toggleCompletion(await CoreSites.getSite(siteId), completion);
  }

  // Downloads.

  /** How to show the state of a course's download. */
  getCoursePrefetchStatusInfo(status: DownloadStatus): CoreCoursePrefetchStatusInfo {
    return { status, ...STATUS_LOOKS[status], loading: status === DownloadStatus.DOWNLOADING };
  }

  /** The same for the state that a course has now. */
  async getCourseStatusIconAndTitle(courseId: number): Promise<CoreCoursePrefetchStatusInfo> {
    return this.getCoursePrefetchStatusInfo(await CoreCourse.getCourseStatus(courseId));
  }

  /**
   * Asks whether the course may be downloaded, if it is large, and does it. The record shows how it goes. Fails with a
   * `CoreCanceledError` when the person declines.
   */
  async confirmAndPrefetchCourse(
    data: CoreCoursePrefetchStatusInfo,
    course: { id: number },
  ): Promise<void> {
    data.loading = true;
    try {
      const plan = await planCourseDownload(course.id);
      await CoreDomUtils.confirmDownloadSize(plan);
      Object.assign(data, this.getCoursePrefetchStatusInfo(DownloadStatus.DOWNLOADING));
      await downloadCourse(plan);
    } finally {
      Object.assign(data, await this.getCourseStatusIconAndTitle(course.id));
    }
  }

  /** The same for several courses, with one question. `onProgress` hears how many are done. */
  async confirmAndPrefetchCourses(
    courses: { id: number }[],
    onProgress: (done: number) => void,
  ): Promise<void> {
    const plans = await Promise.all(courses.map(({ id }) => planCourseDownload(id)));
    const size = plans.reduce((sum, plan) => sum + plan.size, 0);
    await CoreDomUtils.confirmDownloadSize({ size, total: plans.every(({ total }) => total) });

    let failure: { error: unknown } | undefined;
    for (const [done, plan] of plans.entries()) {
      onProgress(done);
      await downloadCourse(plan).catch((error) => (failure ??= { error }));
    }
    if (failure) {
      throw failure.error;
    }
  }

  /** The download of a course that is under way, if there is one. */
  getCourseDownloadPromise(courseId: number): Promise<void> | undefined {
    return runningDownloadOf(courseId);
  }

  /** Deletes what the device keeps of a course. */
  async deleteCourseFiles(courseId: number): Promise<void> {
    await deleteCourseDownload(courseId);
  }
}

export const CoreCourseHelper = makeSingleton(CoreCourseHelperProvider);

/** Tells later whether somebody has left the account, so that nothing more may open for it. */
function watchAccount(siteId: string): () => boolean {
  const wasCurrent = CoreSites.isCurrentSite(siteId);

  return () => wasCurrent && !CoreSites.isCurrentSite(siteId);
}

const STATUS_LOOKS: Record<DownloadStatus, { icon: string; statusTranslatable: string }> = {
  [DownloadStatus.DOWNLOADED]: {
    icon: CoreConstants.ICON_DOWNLOADED,
    statusTranslatable: 'core.course.refreshcourse',
  },
  [DownloadStatus.DOWNLOADING]: {
    icon: CoreConstants.ICON_LOADING,
    statusTranslatable: 'core.downloading',
  },
  [DownloadStatus.OUTDATED]: {
    icon: CoreConstants.ICON_OUTDATED,
    statusTranslatable: 'core.course.refreshcourse',
  },
  [DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED]: {
    icon: CoreConstants.ICON_NOT_DOWNLOADED,
    statusTranslatable: 'core.course.downloadcourse',
  },
};
