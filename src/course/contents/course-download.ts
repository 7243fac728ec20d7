import { CoreCourseProvider } from '@/services/course/course';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourses } from '@/services/course/courses';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSites } from '@/services/sites/sites';

/** The download of the course whose page is open, until it is stopped. */
export class CourseDownload {
  readonly isEnabled = !CoreCourses.isDownloadCourseDisabledInSite();
  state = CoreCourseHelper.getCoursePrefetchStatusInfo(DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED);

  private readonly observer = CoreEvents.on(
    CoreEvents.COURSE_STATUS_CHANGED,
    ({ courseId, status }) => {
      if (courseId === this.course.id || courseId === CoreCourseProvider.ALL_COURSES_CLEARED) {
        this.show(status as DownloadStatus);
      }
    },
    CoreSites.getCurrentSiteId(),
  );

  constructor(private readonly course: CoreCourseRecord) {
    void CoreCourseHelper.getCourseDownloadStatus(course.id).then((status) => this.show(status));
  }

  get isStored(): boolean {
    return [DownloadStatus.DOWNLOADED, DownloadStatus.OUTDATED].includes(this.state.status);
  }

  stop(): void {
    this.observer.off();
  }

  async start(): Promise<void> {
    if (CoreCourseHelper.getCourseDownloadPromise(this.course.id)) {
      return;
    }
    try {
      await CoreCourseHelper.confirmAndPrefetchCourse(this.state, this.course);
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errordownloadingcourse', true);
    }
  }

  async delete(): Promise<void> {
    await CoreCourseHelper.confirmAndDeleteCourseFiles(this.course);
  }

  private show(status: DownloadStatus): void {
    this.state = CoreCourseHelper.getCoursePrefetchStatusInfo(status);
  }
}
