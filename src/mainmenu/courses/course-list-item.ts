/*
 * Shows one course and carries out what people do with it: opening, downloading, hiding, marking
 * as favourite. Whether the person takes part is settled in readEnrolment, which runs for a new
 * record and after an enrolment; the tap, the icons, the options menu and the download all depend
 * on it. The record belongs to the list as well and is changed in place, so the fields derived
 * from it have to be updated by hand. Changes made here are announced to others by an event.
 */
import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  input,
  OnChanges,
  OnDestroy,
  SimpleChanges,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreEnrolHelper, type CoreEnrolmentIcon } from '@/course/enrolment/enrol-helper';
import { shortNameOf } from '@/course/short-name';
import { CORE_COURSE_PAGE_NAME, CoreCourseProvider } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import type { CoreCourseRecord, CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { CoreCourses, CoreCoursesProvider } from '@/services/course/courses';
import type { CoreColoredCourse } from '@/services/course/courses-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CorePopovers } from '@/services/dialogs/popovers';
import { CoreToasts } from '@/services/dialogs/toasts';
import { courseDownload } from '@/services/downloads/buttons';
import { CoreEvents, listen } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreCourseImageComponent } from '@/ui/course-image/course-image';
import { CoreDownloadRefreshComponent } from '@/ui/download-refresh/download-refresh';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { nameAction } from '@/ui/name-action';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import type { CoreCoursesCourseOption } from './course-options-menu';

/**
 * The fields of an enrolled course are optional, as a list may hold courses in which the person
 * doesn't take part.
 */
export type CoreCoursesListCourse = CoreCourseRecord &
  Partial<CoreEnrolledCourseRecord> &
  CoreColoredCourse;

const {
  ACTION_ENROL,
  ACTION_STATE_CHANGED,
  EVENT_MY_COURSES_UPDATED,
  STATE_FAVOURITE,
  STATE_HIDDEN,
} = CoreCoursesProvider;

/** One course of a list or on a card: a tap opens it, or what it tells about itself to those who don't take part. */
@Component({
  selector: 'core-courses-course-list-item',
  templateUrl: './course-list-item.html',
  styleUrl: './course-list-item.scss',
  imports: [
    CoreNoticeComponent,
    CoreCourseImageComponent,
    CoreDownloadRefreshComponent,
    CoreFormatTextComponent,
    CoreProgressBarComponent,
    IonButton,
    IonIcon,
    IonSpinner,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[attr.data-course-id]': 'course().id',
    '[class.is-card]': 'isCard',
    '[class.item-dimmed]': 'course().hidden',
  },
})
export class CoreCoursesCourseListItemComponent implements OnChanges, OnDestroy {
  /** The record changes in place: with what the person does here, and with their progress. */
  readonly course = input.required<CoreCoursesListCourse>();
  /** Whether the course's download is shown, and can be started. */
  readonly showDownload = input(false, { transform: booleanAttribute });
  /** With "listwithenrol" the person may not take part in the course; with the others they do. */
  readonly layout = input<'listwithenrol' | 'list' | 'card' | 'summarycard'>('listwithenrol');

  /**
   * False until readEnrolment has ended, since it may have to ask for the person's courses first.
   */
  isEnrolled = false;
  /** How somebody who isn't could come in. */
  enrolmentIcons: CoreEnrolmentIcon[] = [];
  /**
   * Needs a layout for own courses, and a record that says whether the course is a favourite.
   */
  courseOptionMenuEnabled = false;
  /** While something is changed. */
  showSpinner = false;
  /** In percent; -1 when there is none to show. */
  progress = -1;

  /** The options menu shows it too. */
  readonly prefetchCourseData = courseDownload(() => this.course().id);

  protected readonly downloadLabels = {
    [DownloadStatus.DOWNLOADED]: 'core.course.refreshcourse',
    [DownloadStatus.OUTDATED]: 'core.course.downloadcourse',
    [DownloadStatus.DOWNLOADABLE_NOT_DOWNLOADED]: 'core.course.downloadcourse',
  };

  /**
   * Work that is still under way when the component goes can't be stopped, so it looks here before
   * it follows a download or shows an error.
   */
  private isDestroyed = false;

  constructor() {
    listen(
      CoreCourseProvider.PROGRESS_UPDATED,
      ({ courseId, progress }) => {
        // Read at the time of the event, because a required input has no value yet while the
        // constructor runs.
        const course = this.course();
        // A record without progress must not gain the field here: readEnrolment takes its presence
        // as a sign that the person takes part.
        if (courseId === course.id && 'progress' in course) {
          course.progress = progress;
          // A change inside the record is no change of the input, so ngOnChanges doesn't run for
          // it.
          this.updateCourseFields();
        }
      },
      CoreSites.getCurrentSiteId(),
    );
    listen(
      EVENT_MY_COURSES_UPDATED,
      ({ courseId, action }) => {
        if (courseId === this.course().id && action === ACTION_ENROL) {
          // The person has just joined this course, so the earlier answer no longer holds.
          void this.readEnrolment();
        }
      },
      CoreSites.getCurrentSiteId(),
    );
  }

  ngOnChanges({ course }: SimpleChanges): void {
    // Shows the progress that the record already has, without waiting for the enrolment.
    this.updateCourseFields();
    if (course) {
      void this.readEnrolment();
    } else {
      // Just the layout or the download setting has changed. Enrolment isn't asked for again, but
      // the download may have to be followed from now on.
      this.followDownload();
    }
  }

  ngOnDestroy(): void {
    // Set before stopping, so that a readEnrolment that ends later can't start to follow the
    // download again.
    this.isDestroyed = true;
    this.prefetchCourseData.stop();
  }

  protected get isCard(): boolean {
    return this.layout() === 'card' || this.layout() === 'summarycard';
  }

  protected get shortName(): string | undefined {
    return shortNameOf(this.course());
  }

  protected get optionsLabel(): string {
    return nameAction('core.displayoptions', this.course().fullname);
  }

  protected async openCourse(): Promise<void> {
    const course = this.course();
    await (this.isEnrolled
      ? CoreCourseHelper.openCourse(course, { params: { isGuest: false } })
      : CoreNavigator.navigateToSitePath(`${CORE_COURSE_PAGE_NAME}/${course.id}/summary`, {
          params: { course },
        }));
  }

  protected async showCourseOptionsMenu(event: Event): Promise<void> {
    event.preventDefault();
    // A tap on the course opens it, so this one must not travel on to the elements around the
    // button.
    event.stopPropagation();
    // The menu is given the same download object, so its state should be followed by the time the
    // menu opens.
    this.followDownload();
    const { CoreCoursesCourseOptionsMenuComponent } = await import('./course-options-menu');
    const option = await CorePopovers.open<CoreCoursesCourseOption>({
      component: CoreCoursesCourseOptionsMenuComponent,
      componentProps: { course: this.course(), prefetch: this.prefetchCourseData },
      event,
    });

    // A download that is already running isn't started a second time. If the menu was closed
    // without a choice, none of the branches applies.
    if (option === 'download' && !this.prefetchCourseData.loading) {
      await this.prefetchCourseData.start();
    } else if (option === 'delete') {
      await CoreCourseHelper.confirmAndDeleteCourseFiles(this.course());
    } else if (option === 'hide' || option === 'show') {
      await this.setCourseHidden(option === 'hide');
    } else if (option === 'favourite' || option === 'unfavourite') {
      await this.setCourseFavourite(option === 'favourite');
    }
  }

  /**
   * Finds out whether the person takes part, and then sets what depends on it. This can involve
   * two requests, so the fields are set together at the end, when it is certain that the record is
   * still the one shown.
   */
  private async readEnrolment(): Promise<void> {
    const course = this.course();
    const layout = this.layout();
    // The layout "card" settles it without a request, and so does a record that has progress. A
    // record without it in "listwithenrol" is looked up among the person's courses.
    let isEnrolled = layout !== 'listwithenrol' || 'progress' in course;
    if (!isEnrolled) {
      const own = await CoreUtils.ignoreErrors(CoreCourses.getUserCourse(course.id));
      // Adds the person's own data to the shared record. If the lookup failed or found nothing
      // there is nothing to copy, and the person counts as not taking part.
      Object.assign(course, own);
      isEnrolled = !!own;
    }
    const icons = isEnrolled
      ? []
      : await CoreEnrolHelper.getEnrolmentIcons(course.enrollmentmethods ?? [], course.id);
    // The input was given another course in the meantime. Its own call sets the fields, and this
    // late answer would overwrite them with those of the wrong course.
    if (course !== this.course()) {
      return;
    }

    this.isEnrolled = isEnrolled;
    this.enrolmentIcons = icons;
    this.courseOptionMenuEnabled =
      (layout === 'list' || layout === 'card') && course.isfavourite !== undefined;
    this.updateCourseFields();
    // Comes after isEnrolled is set, because following depends on it.
    this.followDownload();
  }

  /** Shows how much of the course is on this device, from now on. */
  private followDownload(): void {
    if (this.isEnrolled && this.showDownload() && !this.isDestroyed) {
      this.prefetchCourseData.follow();
    }
  }

  private async setCourseHidden(hide: boolean): Promise<void> {
    const course = this.course();
    await this.change('core.courses.errorchangevisibility', async (siteId) => {
      await CoreCourses.setCourseHidden(course.id, hide, siteId);
      // Changed once the site has accepted it, so a failed request leaves the record as it was.
      course.hidden = hide;
      this.announce(siteId, STATE_HIDDEN, hide);
      if (hide) {
        void CoreToasts.show({
          message: Translate.instant('core.courses.ishidden', { name: course.fullname }),
          buttons: [
            {
              text: Translate.instant('core.courses.undohide'),
              // Undoing takes the same way with false, and so shows no second message.
              handler: () => this.setCourseHidden(false),
            },
          ],
        });
      }
    });
  }

  private async setCourseFavourite(favourite: boolean): Promise<void> {
    const course = this.course();
    await this.change('core.courses.errorchangefavourite', async (siteId) => {
      await CoreCourses.setFavouriteCourse(course.id, favourite, siteId);
      course.isfavourite = favourite;
      this.announce(siteId, STATE_FAVOURITE, favourite);
    });
  }

  /**
   * Runs a change with the spinner on. The site is determined once, so the request and the
   * announcement concern the same account even if another one is opened meanwhile. Errors end here
   * as a message, which is why the spinner goes off after a failure too.
   */
  private async change(
    errorKey: string,
    operation: (siteId: string) => Promise<void>,
  ): Promise<void> {
    this.showSpinner = true;
    try {
      await operation(CoreSites.getCurrentSiteId());
    } catch (error) {
      this.showError(error, errorKey);
    }
    this.showSpinner = false;
  }

  private showError(error: unknown, defaultKey: string): void {
    // Once the component is gone, people are elsewhere, and a message about this course would only
    // puzzle them.
    if (!this.isDestroyed) {
      void CoreDomUtils.showErrorModalDefault(error, defaultKey, true);
    }
  }

  private announce(siteId: string, state: string, value: boolean): void {
    const course = this.course();
    const data = { courseId: course.id, course, action: ACTION_STATE_CHANGED, state, value };
    // This component hears the event too, but its listener acts on enrolments alone and lets this
    // action pass.
    CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, data, siteId);
  }

  private updateCourseFields(): void {
    const { progress, completionusertracked } = this.course();
    // The type is checked rather than the truth of the value, so that 0 percent is shown as
    // progress. A tracked course with 40 gives 40; one with null, or one that isn't tracked, gives
    // -1.
    this.progress = completionusertracked && typeof progress === 'number' ? progress : -1;
  }
}
