import { CoreConstants } from '@/services/constants';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSites } from '@/services/sites/sites';
import { DownloadButtonState } from './button-state';
import { readContentsStatus } from './contents';
import { COURSES_DOWNLOAD, downloadCourses, getStoredCourseIds, readCourseStatus } from './courses';
import { downloadIdOf } from './running';

const { DOWNLOADED, OUTDATED, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;

// Records are asked for anew each time: after a refresh, others stand for the same.

/** The download of an activity. `onStatus` hears how much of it is here. */
export function moduleDownload(
  module: () => CoreCourseModuleData,
  onStatus?: (status: DownloadStatus) => void,
): DownloadButtonState {
  const state: DownloadButtonState = new DownloadButtonState({
    id: () => downloadIdOf.module(module().id),
    // Site plug-ins may give ids as texts.
    includes: ({ componentId }) => Number(componentId) === module().id,
    async read() {
      const status = await CoreCourseModulePrefetchDelegate.getModuleStatus(
        module(),
        module().course,
      );
      if (status) {
        onStatus?.(status);
      }

      return status;
    },
    async download() {
      const { course, modname } = module();
      const handler = CoreCourseModulePrefetchDelegate.getPrefetchHandlerFor(modname);
      if (handler) {
        const size = await handler.getDownloadSize(module(), course, true);
        const isOutdated = state.status === OUTDATED;
        await CoreCourseHelper.prefetchModule(handler, module(), size, course, isOutdated);
      }
    },
    failureText: 'core.errordownloading',
    look: lookOfPart,
  });

  return state;
}

export function sectionDownload(section: () => CoreCourseSectionData): DownloadButtonState {
  return new DownloadButtonState({
    id: () => downloadIdOf.section(section().id),
    includes: ({ courseId }) => courseId === section().course,
    read: () => readContentsStatus([section()], section().course),
    async download() {
      const { course } = section();
      await CoreCourseHelper.confirmDownloadSizeSection(course, [section()]);
      await CoreCourseHelper.prefetchSections([section()], course);
    },
    failureText: 'core.course.errordownloadingsection',
    look: lookOfPart,
  });
}

export function courseDownload(courseId: () => number): DownloadButtonState {
  return new DownloadButtonState({
    id: () => downloadIdOf.course(courseId()),
    includes: (change) => change.courseId === courseId(),
    read: () => readCourseStatus(courseId()),
    download: () => downloadCourses([courseId()]),
    failureText: 'core.course.errordownloadingcourse',
    look: (status) => CoreCourseHelper.getCoursePrefetchStatusInfo(status),
  });
}

/** The download of all courses of a list. Call `update` when there are others. */
export function coursesDownload(courses: () => { id: number }[]): DownloadButtonState {
  return new DownloadButtonState({
    id: () => COURSES_DOWNLOAD,
    includes: ({ courseId }) => courses().some(({ id }) => id === courseId),
    async read() {
      const ids = courses().map(({ id }) => id);
      const stored = await getStoredCourseIds(CoreSites.getCurrentSiteId());
      if (!ids.every((id) => stored.includes(id))) {
        return DOWNLOADABLE_NOT_DOWNLOADED;
      }
      const statuses = await Promise.all(ids.map(readCourseStatus));
      const isHere = statuses.every((status) => status === DOWNLOADED || status === OUTDATED);
      const ofAll = statuses.includes(OUTDATED) ? OUTDATED : DOWNLOADED;

      return isHere ? ofAll : DOWNLOADABLE_NOT_DOWNLOADED;
    },
    download: () => downloadCourses(courses().map(({ id }) => id)),
    failureText: 'core.course.errordownloadingcourse',
    look: (status) =>
      status === DOWNLOADED
        ? CoreCourseHelper.getCoursePrefetchStatusInfo(status)
        : status === OUTDATED
          ? { icon: CoreConstants.ICON_OUTDATED, statusTranslatable: 'core.courses.refreshcourses' }
          : { icon: 'fas-cloud-arrow-down', statusTranslatable: 'core.courses.downloadcourses' },
  });
}

const lookOfPart = (status: DownloadStatus) =>
  status === OUTDATED
    ? { icon: CoreConstants.ICON_OUTDATED, statusTranslatable: 'core.outdated' }
    : { icon: CoreConstants.ICON_DOWNLOADED, statusTranslatable: 'core.downloaded' };
