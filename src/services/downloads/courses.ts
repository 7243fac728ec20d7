import { hasStoredSections, modulesOf, readSections } from '@/services/course/sections';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreCanceledError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import {
  downloadContents,
  type DownloadPlan,
  isCutOff,
  planDownload,
  readContentsStatus,
} from './contents';
import { CoreModuleDownloadRecords } from './module-records';
import { readCourseUpdates } from './modules';
import { CoreRunningDownloads, downloadIdOf } from './running';
import { deletePictures } from './section-pictures';
import { WholeCourses } from './whole-courses';

const { CACHE_FIRST, SERVER_ONLY } = CoreSitesReadingStrategy;

/** Modules often change together. In milliseconds. */
const TOGETHER = 200;

/** Names the download of several courses. */
export const COURSES_DOWNLOAD = 'courses';

/** The course id of `COURSE_STATUS_CHANGED` when nothing is left of any course. */
export const ALL_COURSES_CLEARED = -1;

/** The courses of which an account has something on this device. */
export async function getStoredCourseIds(siteId: string): Promise<number[]> {
  const [whole, parts] = await Promise.all([
    WholeCourses.getIds(siteId),
    CoreModuleDownloadRecords.getCourseIds(siteId),
  ]);

  return [...new Set([...whole, ...parts])];
}

/** How much of a course is on this device for the current account, as its modules tell. The site isn't asked. */
export async function readCourseStatus(courseId: number): Promise<DownloadStatus> {
  const site = CoreSites.getRequiredCurrentSite();
  if (runningCourseDownload(courseId)) {
    return DownloadStatus.DOWNLOADING;
  }
  const stored = await getStoredCourseIds(site.id);
  if (!stored.includes(courseId) || !(await hasStoredSections(site, courseId))) {
    return DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED;
  }
  const sections = await readSections(site, courseId, CACHE_FIRST);

  // A course of mere texts is here with its sections.
  return (await readContentsStatus(sections, courseId, CACHE_FIRST)) ?? DownloadStatus.DOWNLOADED;
}

/** Asks the site what has changed there of the courses on this device, or of one, and tells everybody who shows them. */
export async function lookForChanges(siteId: string, courseId?: number): Promise<void> {
  const site = await CoreSites.getSite(siteId);
  const stored = await getStoredCourseIds(siteId);
  await Promise.allSettled(
    stored
      .filter((id) => courseId === undefined || id === courseId)
      .map(async (id) => {
        await readCourseUpdates(site, id, SERVER_ONLY);
        await announceCourse(siteId, id);
      }),
  );
}

/** The download of the course that is under way, if there is one. */
export function runningCourseDownload(courseId: number) {
  return CoreRunningDownloads.find(CoreSites.getCurrentSiteId(), downloadIdOf.course(courseId));
}

/** Asks the site what is in the course now, and which parts of that aren't here or have changed. */
export async function planCourseDownload(courseId: number): Promise<DownloadPlan> {
  const site = CoreSites.getRequiredCurrentSite();
  const sections = await readSections(site, courseId, SERVER_ONLY);

  return planDownload(site.id, courseId, sections);
}

export async function downloadCourse(plan: DownloadPlan): Promise<void> {
  const { siteId, courseId } = plan;
  if (!CoreSites.isCurrentSite(siteId)) {
    throw new CoreCanceledError('The account was left');
  }

  const download = downloadContents(downloadIdOf.course(courseId), plan);
  // A full device has no room for it.
  const noting = CoreUtils.ignoreErrors(WholeCourses.noteBeginning(siteId, courseId));
  try {
    await Promise.all([download, announceCourse(siteId, courseId), noting]);
    await WholeCourses.add(siteId, courseId);
    await WholeCourses.noteEnd(siteId, courseId);
  } catch (error) {
    await noteFailure(siteId, courseId, error);
    throw error;
  } finally {
    await announceCourse(siteId, courseId);
  }
}

/** Goes on with downloads that the end of the connection, or of the app, has cut off. */
export async function goOnWithCourses(siteId: string): Promise<void> {
  let failure: { error: unknown } | undefined;
  for (const courseId of await WholeCourses.getBegun(siteId)) {
    if (!CoreSites.isCurrentSite(siteId) || runningCourseDownload(courseId)) {
      continue;
    }
    // While the one before it came, somebody may have deleted it.
    if (!(await WholeCourses.getBegun(siteId)).includes(courseId)) {
      continue;
    }
    try {
      await downloadCourse(await planCourseDownload(courseId));
    } catch (error) {
      await noteFailure(siteId, courseId, error);
      failure ??= { error };
    }
  }
  if (failure) {
    throw failure.error;
  }
}

/** Where it isn't the connection, trying for ever is no help. */
async function noteFailure(siteId: string, courseId: number, error: unknown): Promise<void> {
  if (!isCutOff(error)) {
    await WholeCourses.noteEnd(siteId, courseId);
  }
}

/** Asks once whether the courses may be downloaded, if they are large, and brings one after the other. */
export async function downloadCourses(courseIds: number[]): Promise<void> {
  const siteId = CoreSites.getCurrentSiteId();
  const readings = await Promise.allSettled(courseIds.map(planCourseDownload));
  const plans = readings
    .filter((reading) => reading.status === 'fulfilled')
    .map(({ value }) => value);
  // One that fails keeps no other back.
  let failure: { reason: unknown } | undefined = readings.find(
    (reading) => reading.status === 'rejected',
  );
  if (failure && !plans.length) {
    throw failure.reason;
  }
  await CoreDomUtils.confirmDownloadSize({
    size: plans.reduce((sum, { size }) => sum + size, 0),
    total: plans.every(({ total }) => total),
  });
  if (courseIds.length === 1) {
    return downloadCourse(plans[0]);
  }

  await CoreRunningDownloads.run(siteId, COURSES_DOWNLOAD, async (progress) => {
    for (const [count, plan] of plans.entries()) {
      progress.set({ count, total: plans.length });
      await downloadCourse(plan).catch((reason) => (failure ??= { reason }));
    }
    if (failure) {
      throw failure.reason;
    }
  });
}

/** Deletes what the device keeps of a course. Unsent work lies elsewhere and stays. */
export async function deleteCourseDownload(courseId: number): Promise<void> {
  const site = CoreSites.getRequiredCurrentSite();
  const sections = await CoreUtils.ignoreErrors(readSections(site, courseId, CACHE_FIRST), []);
  const { deleteModuleDownload } = await import('./module-files');
  try {
    for (const module of modulesOf(sections)) {
      await deleteModuleDownload(module);
    }
    await deletePictures(site.id, courseId);
    await WholeCourses.delete(site.id, courseId);
  } finally {
    await announceCourse(site.id, courseId);
  }
}

/** For those who have deleted all files of an account. */
export async function forgetAllDownloads(siteId: string): Promise<void> {
  await CoreModuleDownloadRecords.delete(siteId);
  await WholeCourses.delete(siteId);
  const status = DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED;
  const data = { courseId: ALL_COURSES_CLEARED, status };
  CoreEvents.trigger(CoreEvents.COURSE_STATUS_CHANGED, data, siteId);
}

/** Tells everybody how much of a course is here now. */
export async function announceCourse(siteId: string, courseId: number): Promise<void> {
  // Whoever has left the account has left its courses, too.
  const status = CoreSites.isCurrentSite(siteId) && (await readCourseStatus(courseId));
  if (status && CoreSites.isCurrentSite(siteId)) {
    CoreEvents.trigger(CoreEvents.COURSE_STATUS_CHANGED, { courseId, status }, siteId);
  }
}

/** From now on, a course is announced when its modules come or go. */
export function followModules(): void {
  const waiting = new Set<string>();
  CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ courseId, siteId }) => {
    const key = `${siteId} ${courseId}`;
    if (courseId === undefined || waiting.has(key)) {
      return;
    }
    waiting.add(key);
    setTimeout(() => {
      waiting.delete(key);
      void CoreUtils.ignoreErrors(announceCourse(siteId, courseId));
    }, TOGETHER);
  });
}
