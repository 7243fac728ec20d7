import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { flattenSections, modulesOf } from '@/services/course/sections';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCanceledError, CoreSiteError, CoreWSError } from '@/services/errors/errors';
import { DownloadStatus } from '@/services/files/download-status';
import { isConnectionFailure } from '@/services/sites/failures';
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreText } from '@/services/text/text';
import { CoreUtils } from '@/services/util/utils';
import { CoreRunningDownloads, downloadIdOf, type DownloadProgress } from './running';
import { downloadPictures } from './section-pictures';

const { DOWNLOADED, DOWNLOADING, OUTDATED, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;

/** What is missing on this device of a course, or of some of its sections. */
export interface DownloadPlan {
  siteId: string;
  courseId: number;
  sections: CoreCourseSectionData[];
  modules: CoreCourseModuleData[];
  /** In bytes. */
  size: number;
  /** Whether that is the size of everything. */
  total: boolean;
}

/** How much of the sections is here, as their modules tell; nothing when none of these can be downloaded. */
export async function readContentsStatus(
  sections: CoreCourseSectionData[],
  courseId: number,
  readingStrategy?: CoreSitesReadingStrategy,
): Promise<DownloadStatus | undefined> {
  const statuses = await Promise.all(
    modulesOf(sections).map((module) =>
      CoreCourseModulePrefetchDelegate.getModuleStatus(module, courseId, readingStrategy),
    ),
  );

  return [DOWNLOADING, DOWNLOADABLE_NOT_DOWNLOADED, OUTDATED, DOWNLOADED].find((status) =>
    statuses.includes(status),
  );
}

/** Whether some of the sections' contents come right now. Views that ask for it follow it. */
export function isAnythingComing(
  siteId: string,
  courseId: number,
  sections: CoreCourseSectionData[],
): boolean {
  return [
    downloadIdOf.course(courseId),
    ...flattenSections(sections).map(({ id }) => downloadIdOf.section(id)),
    ...modulesOf(sections).map(({ id }) => downloadIdOf.module(id)),
  ].some((id) => CoreRunningDownloads.find(siteId, id));
}

/** Looks which modules of the sections aren't here, or have changed on the site since. */
export async function planDownload(
  siteId: string,
  courseId: number,
  sections: CoreCourseSectionData[],
): Promise<DownloadPlan> {
  const all = modulesOf(sections);
  await CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(courseId, siteId);
  const statuses = await Promise.all(
    all.map((module) => CoreCourseModulePrefetchDelegate.getModuleStatus(module, courseId)),
  );
  const modules = all.filter((_, index) =>
    [DOWNLOADABLE_NOT_DOWNLOADED, OUTDATED].some((status) => status === statuses[index]),
  );
  // One that can't be read keeps no other back: its download says why.
  const sizes = await Promise.all(
    modules.map((module) =>
      handlerOf(module)!
        .getDownloadSize(module, courseId)
        .catch((error) => (isCutOff(error) ? Promise.reject(error) : { size: 0, total: false })),
    ),
  );

  return {
    siteId,
    courseId,
    sections,
    modules,
    size: sizes.reduce((sum, { size }) => sum + size, 0),
    total: sizes.every(({ total }) => total),
  };
}

/** Whether a download may go on by itself: with a connection, or once somebody is back in their account. */
export const isCutOff = (error: unknown): boolean =>
  isConnectionFailure(error) ||
  error instanceof CoreSiteError ||
  error instanceof CoreCanceledError;

/** Downloads what is missing, under that id. When one part fails, the others still come. */
export async function downloadContents(
  id: string,
  { siteId, courseId, sections, modules }: DownloadPlan,
  onProgress?: (progress: DownloadProgress) => void,
): Promise<void> {
  await CoreRunningDownloads.run(siteId, id, async (progress) => {
    let count = 0;
    const show = () => {
      progress.set({ count, total: modules.length });
      onProgress?.({ count, total: modules.length });
    };
    show();
    const results = await Promise.allSettled([
      downloadPictures(siteId, courseId, sections),
      ...modules.map(async (module) => {
        await handlerOf(module)
          ?.prefetch(module, courseId)
          .catch((error) => Promise.reject(withName(module, error)));
        count++;
        show();
      }),
    ]);
    const failures = results.flatMap((result) => ('reason' in result ? [result.reason] : []));
    if (failures.length) {
      throw failures.find(isCutOff) ?? failures[0];
    }
  });
}

/** A refusal says what is wrong, but not with which of many. */
function withName({ name }: CoreCourseModuleData, error: CoreWSError): Error {
  const message = `${CoreText.cleanTags(name)}: ${error.message}`;

  return CoreUtils.isWebServiceError(error) ? new CoreWSError({ ...error, message }) : error;
}

const handlerOf = ({ modname }: CoreCourseModuleData) =>
  CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(modname);
