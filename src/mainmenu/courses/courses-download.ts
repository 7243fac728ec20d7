import { CoreCourse } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';

/** The download of all courses that are listed, as its button shows it. */
export class CoursesDownload {
  loading = false;
  icon = 'fas-cloud-arrow-down';
  /** The key of what the button does. */
  statusTranslatable = 'core.courses.downloadcourses';
  /** How far it is, as in "2 / 5"; empty when nothing runs. */
  badge = '';
  badgeA11yText = '';
  count = 0;
  total = 0;

  /** Tells whether there is something left to download. */
  async readStatus(courses: { id: number }[]): Promise<void> {
    const downloaded = new Set(await CoreCourse.getDownloadedCourseIds());
    const isAllThere = courses.every(({ id }) => downloaded.has(id));
    this.icon = isAllThere ? 'fas-arrows-rotate' : 'fas-cloud-arrow-down';
    this.statusTranslatable = isAllThere
      ? 'core.courses.refreshcourses'
      : 'core.courses.downloadcourses';
  }

  async run(courses: { id: number }[]): Promise<void> {
    if (this.loading) {
      return;
    }
    this.loading = true;
    try {
      await CoreCourseHelper.confirmAndPrefetchCourses(courses, (done) => {
        this.count = done;
        this.total = courses.length;
        this.badge = `${done} / ${courses.length}`;
        this.badgeA11yText = Translate.instant('core.courses.downloadcoursesprogress', {
          count: done,
          total: courses.length,
        });
      });
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.course.errordownloadingcourse', true);
    }
    this.loading = false;
    this.badge = '';
    await this.readStatus(courses);
  }
}
