import type { CoreCronHandler } from '@/services/delegates/cron/cron-delegate';

const EVERY = 300_000;

/** Sends the marks that people have made without a connection. */
export const courseSyncCronHandler: CoreCronHandler = {
  name: 'CoreCourseSyncCronHandler',
  getInterval: () => EVERY,
  async execute(siteId) {
    const { CoreCourseSync } = await import('@/services/course/course-sync');
    await CoreCourseSync.syncAllCourses(siteId);
  },
};

/** Tells sites what people have looked at without a connection. */
export const courseLogCronHandler: CoreCronHandler = {
  name: 'CoreCourseLogCronHandler',
  getInterval: () => EVERY,
  async execute(siteId) {
    const { CoreCourseLogHelper } = await import('@/services/course/log-helper');
    await CoreCourseLogHelper.syncSite(siteId);
  },
};

/** Downloads the rest of courses when the connection, or the app, had ended in the middle. */
export const courseDownloadCronHandler: CoreCronHandler = {
  name: 'CoreCourseDownloadCronHandler',
  getInterval: () => EVERY,
  canManualSync: () => false,
  async execute(siteId) {
    const { goOnWithCourses } = await import('@/services/downloads/courses');
    await goOnWithCourses(siteId);
  },
};
