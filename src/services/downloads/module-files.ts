import { CoreNetwork } from '@/platform/network';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import {
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulePrefetchHandler,
} from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { DownloadStatus } from '@/services/files/download-status';
import { type CoreDownloadableFile, CoreFilepool } from '@/services/files/filepool';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreRunningDownloads, downloadIdOf } from './running';
import { WholeCourses } from './whole-courses';

/** Downloads a module after asking, if it is large. With `refresh`, what is stored of it is fetched anew. */
export async function downloadModule(
  handler: CoreCourseModulePrefetchHandler,
  module: CoreCourseModuleData,
  size: { size: number; total: boolean },
  courseId: number,
  refresh = false,
): Promise<void> {
  await CoreDomUtils.confirmDownloadSize(size);
  if (refresh) {
    await handler.invalidateContent(module.id, courseId);
  }
  await handler.prefetch(module, courseId, true);
}

/**
 * Deletes what a module keeps on the device: files, stored answers, and that it was downloaded. One that comes right now
 * stays: else it would count as whole in the end, without the files that were there before.
 */
export async function deleteModuleDownload(module: CoreCourseModuleData): Promise<void> {
  const site = CoreSites.getRequiredCurrentSite();
  const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
  if (handler && !CoreRunningDownloads.find(site.id, downloadIdOf.module(module.id))) {
    await CoreFilepool.removeFilesByComponent(site.id, handler.component, module.id);
    await site.deleteCachedAnswers(handler.component, module.id);
    await CoreCourseModulePrefetchDelegate.forgetDownload(module);
    // Nobody wants back by itself what they have just deleted.
    await WholeCourses.noteEnd(site.id, module.course);
  }
}

/** Downloads a module whose main file isn't on this device, or has changed. */
export async function downloadWithMainFile(
  module: CoreCourseModuleData,
  courseId: number,
  { fileurl, timemodified }: CoreDownloadableFile,
  siteId = CoreSites.getCurrentSiteId(),
): Promise<void> {
  const status = await CoreFilepool.getFileStateByUrl(siteId, fileurl, timemodified);
  const isMissing = status !== DownloadStatus.DOWNLOADED;
  if (
    isMissing &&
    CoreNetwork.isOnline() &&
    (await CoreFilepool.isFileDownloadable(siteId, fileurl))
  ) {
    const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(module.modname);
    await handler?.download(module, courseId);
  }
}

/**
 * The address under which a module's main file can be shown: on this device, downloaded first when it is missing. A large
 * one that isn't here comes from the site, piece by piece.
 */
export async function findMainFile(
  module: CoreCourseModuleData,
  courseId: number,
  owner: { component: string; componentId?: string | number },
  files: CoreDownloadableFile[] = module.contents ?? [],
  siteId = CoreSites.getCurrentSiteId(),
): Promise<string> {
  const [file] = files;
  if (!file) {
    throw new CoreError(Translate.instant('core.filenotfound'));
  }
  const { fileurl, timemodified, filesize = 0 } = file;
  const site = await CoreSites.getSite(siteId);
  if (!(await CoreFilepool.isFileDownloadable(siteId, fileurl))) {
    return site.checkAndFixPluginfileURL(fileurl);
  }

  const status = await CoreFilepool.getFileStateByUrl(siteId, fileurl, timemodified);
  if (CoreNetwork.isOnline() && status !== DownloadStatus.DOWNLOADED) {
    if (!CoreFilepool.shouldDownload(filesize)) {
      return site.checkAndFixPluginfileURL(fileurl);
    }
    await downloadWithMainFile(module, courseId, file, siteId);
    const { component, componentId } = owner;
    await CoreFilepool.addToQueueByUrl(siteId, fileurl, component, componentId, { timemodified });
  }

  return CoreFilepool.getInternalUrlByUrl(siteId, fileurl);
}
