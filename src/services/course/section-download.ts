import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSites } from '@/services/sites/sites';
import type { CoreCourseModuleData, CoreCourseSectionData } from './course-data';
import { downloadPictures } from './section-pictures';
import { modulesOf } from './sections';

const { DOWNLOADED, DOWNLOADING, OUTDATED, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;

/** How much of a section is on the device. Its download keeps this current. */
export interface CoreCourseSectionDownload extends CoreCourseSectionData {
  /** Nothing when there is nothing to download. */
  downloadStatus?: DownloadStatus;
  isDownloading?: boolean;
  /** How many of its modules are done, of how many. */
  count?: number;
  total?: number;
}

/** Names the download of a section among those under way. */
export const sectionDownloadId = ({ id }: { id: number }) => `section ${id}`;

/** Works out how much of a section is here. */
export async function updateSectionStatus(
  section: CoreCourseSectionDownload,
  courseId: number,
): Promise<void> {
  const statuses = await Promise.all(
    modulesOf([section]).map((module) =>
      CoreCourseModulePrefetchDelegate.getModuleStatus(module, courseId),
    ),
  );
  const order = [DOWNLOADING, DOWNLOADABLE_NOT_DOWNLOADED, OUTDATED, DOWNLOADED];
  section.downloadStatus = order.find((status) => statuses.includes(status));
  section.isDownloading = CoreCourseModulePrefetchDelegate.isBeingDownloaded(
    sectionDownloadId(section),
  );
}

/** Downloads what is missing of the sections. When one module fails, the others still come. */
export async function downloadSections(
  sections: CoreCourseSectionDownload[],
  courseId: number,
): Promise<void> {
  const runs = sections.map((section) => downloadSection(section, courseId));
  await Promise.allSettled(runs);
  await Promise.all(runs);
}

async function downloadSection(
  section: CoreCourseSectionDownload,
  courseId: number,
): Promise<void> {
  const siteId = CoreSites.getCurrentSiteId();
  const announce = () => {
    const data = { sectionId: section.id, courseId };
    CoreEvents.trigger(CoreEvents.SECTION_STATUS_CHANGED, data, siteId);
  };
  const run = CoreCourseModulePrefetchDelegate.runDownload(sectionDownloadId(section), async () => {
    const modules = await findMissingModules([section], courseId);
    Object.assign(section, { isDownloading: true, count: 0, total: modules.length });
    announce();
    const downloads = modules.map(async (module) => {
      const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
      await handler?.prefetch(module, courseId);
      section.count!++;
    });
    downloads.push(downloadPictures(siteId, courseId, [section]));
    await Promise.allSettled(downloads);
    await Promise.all(downloads);
  });
  try {
    await run;
  } finally {
    await updateSectionStatus(section, courseId);
    announce();
  }
}

/** The modules that aren't here, or have changed on the site since. */
export async function findMissingModules(
  sections: CoreCourseSectionData[],
  courseId: number,
): Promise<CoreCourseModuleData[]> {
  const modules = modulesOf(sections);
  const statuses = await Promise.all(
    modules.map((module) => CoreCourseModulePrefetchDelegate.getModuleStatus(module, courseId)),
  );

  return modules.filter((_, index) =>
    [DOWNLOADABLE_NOT_DOWNLOADED, OUTDATED].some((status) => status === statuses[index]),
  );
}

/** How large a download of these modules is. */
export async function sizeOfDownload(
  modules: CoreCourseModuleData[],
  courseId: number,
): Promise<{ size: number; total: boolean }> {
  const sizes = await Promise.all(
    modules.map((module) =>
      CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname)!.getDownloadSize(
        module,
        courseId,
      ),
    ),
  );

  return {
    size: sizes.reduce((sum, { size }) => sum + size, 0),
    total: sizes.every(({ total }) => total),
  };
}
