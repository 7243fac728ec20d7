import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCanceledError } from '@/services/errors/errors';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreCourse } from './course';
import type { CoreCourseModuleData, CoreCourseSectionData } from './course-data';
import { findMissingModules, sizeOfDownload } from './section-download';
import { deletePictures, downloadPictures } from './section-pictures';

/** What is missing on this device of a course. */
export interface CourseDownloadPlan {
  siteId: string;
  courseId: number;
  sections: CoreCourseSectionData[];
  modules: CoreCourseModuleData[];
  /** In bytes. */
  size: number;
  /** Whether that is the size of everything. */
  total: boolean;
}

export interface CourseDownloadProgress {
  count: number;
  total: number;
}

const { DOWNLOADED, DOWNLOADING, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;
const idOf = (courseId: number) => `course ${courseId}`;

/** How many activities have come of those under way, by course. */
const progresses = new Map<string, CourseDownloadProgress>();
const progressKey = (siteId: string, courseId: number) => `${siteId} ${courseId}`;

/** Asks the site what is in the course now, and which parts of that aren't here or have changed. */
export async function planCourseDownload(courseId: number): Promise<CourseDownloadPlan> {
  const siteId = CoreSites.getCurrentSiteId();
  const sections = await CoreCourse.getSections(courseId, {
    siteId,
    readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY,
  });
  const modules = await findMissingModules(sections, courseId);

  return { siteId, courseId, sections, modules, ...(await sizeOfDownload(modules, courseId)) };
}

/** Downloads what is missing. When one part fails, the others still come; the course is downloaded with all of them. */
export async function downloadCourse(plan: CourseDownloadPlan): Promise<void> {
  const { siteId, courseId, sections, modules } = plan;
  if (!CoreSites.isCurrentSite(siteId)) {
    throw new CoreCanceledError('The account was left');
  }

  await CoreCourseModulePrefetchDelegate.runDownload(idOf(courseId), async () => {
    const progress = { count: 0, total: modules.length };
    progresses.set(progressKey(siteId, courseId), progress);
    await CoreCourse.setCourseStatus(courseId, DOWNLOADING, siteId);
    try {
      const results = await Promise.allSettled([
        downloadPictures(siteId, courseId, sections),
        ...modules.map(async (module) => {
          const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
          await handler?.prefetch(module, courseId);
          progress.count++;
        }),
      ]);
      const failure = results.find((result) => result.status === 'rejected');
      if (failure) {
        throw failure.reason;
      }
      await CoreCourse.setCourseStatus(courseId, DOWNLOADED, siteId);
    } catch (error) {
      await CoreCourse.setCoursePreviousStatus(courseId, siteId);
      throw error;
    } finally {
      progresses.delete(progressKey(siteId, courseId));
    }
  });
}

/** How far the download of a course is, while it is under way. */
export function courseDownloadProgress(courseId: number): CourseDownloadProgress | undefined {
  return progresses.get(progressKey(CoreSites.getCurrentSiteId(), courseId));
}

/** The download of the course that is under way, if there is one. */
export function runningDownloadOf(courseId: number): Promise<void> | undefined {
  const id = idOf(courseId);

  return CoreCourseModulePrefetchDelegate.isBeingDownloaded(id)
    ? CoreCourseModulePrefetchDelegate.runDownload(id, async () => {})
    : undefined;
}

/** Deletes what the device keeps of a course. Unsent work lies elsewhere and stays. */
export async function deleteCourseDownload(courseId: number): Promise<void> {
  const siteId = CoreSites.getCurrentSiteId();
  const sections = await CoreUtils.ignoreErrors(
    CoreCourse.getSections(courseId, {
      siteId,
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    }),
    [],
  );
  const { deleteModuleDownload } = await import('./module-download');
  for (const module of CoreCourse.getSectionsModules(sections)) {
    await deleteModuleDownload(module);
  }
  await deletePictures(siteId, courseId);
  await CoreCourse.setCourseStatus(courseId, DOWNLOADABLE_NOT_DOWNLOADED, siteId);
}
