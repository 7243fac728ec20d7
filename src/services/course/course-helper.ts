import { Injectable } from '@angular/core';

import { getSingletonsInjector, makeSingleton } from '@/platform/singleton';
import {
  CoreCourseModuleDelegate,
  type CoreCourseModuleNavigationOptions,
} from '@/services/delegates/courses/course-module-delegate';
import type { CoreTappedNotification } from '@/services/device/local-notifications';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreNavigator, type CoreSiteNavigationOptions } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { answerSoon } from '@/services/sync/patience';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CORE_COURSE_PAGE_NAME, CORE_SITE_HOME_PATH, CoreCourse } from './course';
import type { CoreCourseRecord } from './course.contract';
import type {
  CoreCourseModuleCompletionData,
  CoreCourseModuleData,
  CoreCourseSectionData,
} from './course-data';
import { CourseDownloads } from './course-downloads';
import { CoreCourses } from './courses';
import { findSection, flattenSections, noteContent } from './sections';
import { CORE_COURSE_SUMMARY } from './summary';

export type { CoreCoursePrefetchStatusInfo } from './course-downloads';

const { CACHE_FIRST } = CoreSitesReadingStrategy;

/** For how many milliseconds people wait for a site where a stored answer serves, too. */
const PATIENCE = 1000;

export interface CoreCourseOpenModuleOptions {
  sectionId?: number;
  modNavOptions?: CoreCourseModuleNavigationOptions;
}

/** What screens do with courses and their modules. */
@Injectable({ providedIn: 'root' })
export class CoreCourseHelperProvider extends CourseDownloads {
  /** Courses whose page is about to appear: somebody may tap twice. */
  private readonly openingCourses = new Set<number>();

  // Sections.

  /**
   * Adds to each module how it is shown, in place, and to each section whether there is anything to show.
   * `forCoursePage`: they stand in the course itself, where handlers may show more.
   */
  async addHandlerDataForModules(
    sections: CoreCourseSectionData[],
    courseId: number,
    { forCoursePage = false } = {},
  ): Promise<{ sections: CoreCourseSectionData[]; hasContent: boolean }> {
    await Promise.all(
      CoreCourse.getSectionsModules(sections).map(async (module) => {
        module.handlerData = await CoreCourseModuleDelegate.getModuleDataFor(
          module.modname,
          module,
          courseId,
          module.section,
          forCoursePage,
        );
      }),
    );

    return { sections, hasContent: noteContent(sections) };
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
    const module = await findModuleToOpen(cmId, courseId, siteId);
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
      { siteId, readingStrategy: CACHE_FIRST },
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
      // Whoever says that something loads says so until it is there.
      await module.handlerData.action?.(new Event('click'), module, courseId, modNavOptions);
    }
  }

  /** Has taps on the component's reminders open their module: it is the reminder's instance. */
  registerModuleReminderClick(component: string): void {
    void import('@/services/device/local-notifications').then(({ CoreLocalNotifications }) =>
      CoreLocalNotifications.registerClick(component, (reminder) => this.openReminder(reminder)),
    );
  }

  /** Opens the module that a reminder is about. */
  async openReminder({ siteId, data = {} }: CoreTappedNotification): Promise<void> {
    try {
      await this.navigateToModule(Number(data['instanceId']), { siteId });
    } catch (error) {
      await CoreDomUtils.showErrorModalDefault(error, 'core.course.errorgetmodule', true);
    }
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

  /** What there is to show of a course; nothing when it can't be read. While the site keeps silent, what is stored serves. */
  async getCourseInfo(courseId: number): Promise<CoreCourseRecord | undefined> {
    const newest = this.getCourse(courseId).then(({ course }) => course);
    const stored = () => CoreCourses.getUserCourse(courseId, true).catch(() => newest);

    return CoreUtils.ignoreErrors(CoreUtils.timeoutPromise(newest, PATIENCE).catch(stored));
  }

  /** Opens the page of a course. That page reads what the record lacks. */
  async openCourse(
    course: { id: number } & Partial<CoreCourseRecord>,
    options: Pick<CoreSiteNavigationOptions, 'params' | 'siteId'> = {},
  ): Promise<void> {
    if (this.openingCourses.has(course.id)) {
      return;
    }
    this.openingCourses.add(course.id);
    try {
      const site = await CoreSites.getSite(options.siteId);
      const isSiteHome = course.id === site.getSiteHomeId();
      const path = isSiteHome ? CORE_SITE_HOME_PATH : `${CORE_COURSE_PAGE_NAME}/${course.id}`;
      const params = { ...(course.fullname && { course }), ...options.params };
      await CoreNavigator.navigateToSitePath(path, { params, siteId: site.id });
    } finally {
      this.openingCourses.delete(course.id);
    }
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

  /** Shows what the course tells about itself, above the page shown. */
  async openCourseSummary(course: CoreCourseRecord): Promise<void> {
    const component = await getSingletonsInjector().get(CORE_COURSE_SUMMARY)();
    await CoreModals.openModal({ component, componentProps: { course } });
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
    const [course, rights] = await Promise.all([
      CoreUtils.ignoreErrors(CoreCourses.getCourseByField('id', courseId, site.id)),
      answerSoon(CoreCourses.getUserAdministrationOptions([courseId], options)),
    ]);
    // Managers get in without taking part.
    const isManager = !!rights?.[courseId]?.['update'];

    return { guestAccess: !isManager && !!course?.enrollmentmethods?.includes('guest') };
  }

  // Completion.

  /**
   * Marks a module as done, or as not done if it was. The record changes once the mark is safe: on the site, or on this
   * device until there is a connection.
   */
  async changeManualCompletion(
    completion: CoreCourseModuleCompletionData,
    siteId?: string,
  ): Promise<void> {
    const { toggleCompletion } = await import('./completion');
    await toggleCompletion(await CoreSites.getSite(siteId), completion);
  }

  /** Puts marks that wait on this device into the modules of the sections. */
  async loadOfflineCompletion(
    courseId: number,
    sections: CoreCourseSectionData[],
    siteId?: string,
  ): Promise<void> {
    const modules = CoreCourse.getSectionsModules(sections);
    const { showOfflineCompletion } = await import('./completion');
    await showOfflineCompletion(await CoreSites.getSite(siteId), courseId, modules);
  }

  /** The same for one module. */
  async loadModuleOfflineCompletion(
    courseId: number,
    module: CoreCourseModuleData,
    siteId?: string,
  ): Promise<void> {
    const { showOfflineCompletion } = await import('./completion');
    await showOfflineCompletion(await CoreSites.getSite(siteId), courseId, [module]);
  }
}

export const CoreCourseHelper = makeSingleton(CoreCourseHelperProvider);

/** What is stored is enough to open a module: its screen reads the rest. One that was closed may be open by now. */
async function findModuleToOpen(
  cmId: number,
  courseId: number | undefined,
  siteId: string,
): Promise<CoreCourseModuleData> {
  const options = { siteId, readingStrategy: CACHE_FIRST };
  const stored = await CoreCourse.getModule(cmId, courseId, options);
  if (stored.uservisible !== false) {
    return stored;
  }
  const newest = CoreCourse.getModule(cmId, courseId, { siteId });

  return Promise.race([newest, CoreWait.wait(PATIENCE).then(() => stored)]);
}

/** Tells later whether somebody has left the account, so that nothing more may open for it. */
function watchAccount(siteId: string): () => boolean {
  const wasCurrent = CoreSites.isCurrentSite(siteId);

  return () => wasCurrent && !CoreSites.isCurrentSite(siteId);
}
