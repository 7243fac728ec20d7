import type { CoreCourseModuleData } from '@/services/course/course-data';
import type { CoreCourseModulePrefetchHandler } from '@/services/delegates/courses/course-module-prefetch-delegate';
import '@/services/delegates/courses/course-updates.contract';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import type { SiteAnswerOf } from '@/services/sites/protocol.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreModuleDownloadRecords } from './module-records';
import { CoreRunningDownloads, downloadIdOf } from './running';

/** Groups the stored answers about what has changed in a course. */
export const courseUpdatesKey = (courseId: number) => `CoreCourse:updates:${courseId}`;

/** Whether a module is on this device, as far as the device knows by itself. */
export async function readModuleStatus(siteId: string, cmId: number): Promise<DownloadStatus> {
  if (CoreRunningDownloads.find(siteId, downloadIdOf.module(cmId))) {
    return DownloadStatus.DOWNLOADING;
  }

  return (await CoreModuleDownloadRecords.get(siteId, cmId))
    ? DownloadStatus.DOWNLOADED
    : DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED;
}

/** Runs the download of a module, and tells everybody who shows it. */
export async function runModuleDownload(
  site: CoreSite,
  module: CoreCourseModuleData,
  courseId: number,
  handler: CoreCourseModulePrefetchHandler | undefined,
  download: (siteId: string) => Promise<void>,
): Promise<void> {
  const id = downloadIdOf.module(module.id);
  const running = CoreRunningDownloads.find(site.id, id);
  if (running) {
    return running.end;
  }

  const run = CoreRunningDownloads.run(site.id, id, async () => {
    // What changes from now on may not be in the download.
    const { SERVER_ONLY } = CoreSitesReadingStrategy;
    const changed = await getLastChange(site, module, courseId, handler, SERVER_ONLY);
    await download(site.id);
    const downloaded = Math.floor(Date.now() / 1000);
    const record = { cmId: module.id, courseId, changed, downloaded };
    await CoreModuleDownloadRecords.store(site.id, record);
  });
  try {
    await announceModule(site.id, module, courseId, handler);
    await run;
  } finally {
    await announceModule(site.id, module, courseId, handler);
  }
}

/** For those who have deleted what a module kept on this device. */
export async function forgetModuleDownload(
  siteId: string,
  module: CoreCourseModuleData,
  handler?: CoreCourseModulePrefetchHandler,
): Promise<void> {
  await CoreModuleDownloadRecords.delete(siteId, module.id);
  await announceModule(siteId, module, module.course, handler);
}

/** Whether a module on this device has changed on the site since. */
export async function hasModuleChanged(
  site: CoreSite,
  module: CoreCourseModuleData,
  courseId: number,
  handler?: CoreCourseModulePrefetchHandler,
  readingStrategy?: CoreSitesReadingStrategy,
): Promise<boolean> {
  const download = await CoreModuleDownloadRecords.get(site.id, module.id);
  // Without the site nobody can tell, and what is there serves.
  const changed = await CoreUtils.ignoreErrors(
    getLastChange(site, module, courseId, handler, readingStrategy),
    0,
  );

  return !!download && changed > download.changed;
}

async function announceModule(
  siteId: string,
  { id }: CoreCourseModuleData,
  courseId: number,
  handler?: CoreCourseModulePrefetchHandler,
): Promise<void> {
  const status = await readModuleStatus(siteId, id);
  const data = { component: handler?.component ?? '', componentId: id, courseId, status };
  CoreEvents.trigger(CoreEvents.PACKAGE_STATUS_CHANGED, data, siteId);
}

/** What has changed in a course, and when; nothing when the site doesn't tell. */
export async function readCourseUpdates(
  site: CoreSite,
  courseId: number,
  readingStrategy?: CoreSitesReadingStrategy,
): Promise<SiteAnswerOf<'core_course_get_updates'>> {
  if (!site.wsAvailable('core_course_get_updates')) {
    return [];
  }

  return site.read(
    'core_course_get_updates',
    { courseid: courseId },
    {
      cacheKey: courseUpdatesKey(courseId),
      ...CoreSites.getReadingStrategyPreSets(readingStrategy),
    },
  );
}

/** When the module last changed on the site, as far as its handler cares; 0 when the site doesn't tell. */
async function getLastChange(
  site: CoreSite,
  module: CoreCourseModuleData,
  courseId: number,
  handler?: CoreCourseModulePrefetchHandler,
  readingStrategy?: CoreSitesReadingStrategy,
): Promise<number> {
  const modules = await readCourseUpdates(site, courseId, readingStrategy);
  const names = handler?.updatesNames;
  const times = modules
    .filter(({ cmid }) => cmid === module.id)
    .flatMap(({ updates }) => updates)
    .filter(({ name }) => !names || name.search(names) >= 0)
    .map(({ time }) => time);

  return Math.max(0, ...times);
}
