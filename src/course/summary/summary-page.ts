import {
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  Input,
  OnInit,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { first } from 'rxjs';

import { CorePlatform } from '@/platform/platform';
import { CORE_COURSE_PAGE_NAME, CoreCourseProvider } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourses, CoreCoursesProvider } from '@/services/course/courses';
import {
  CoreCourseOptionsDelegate,
  type CoreCourseOptionsHandlerToDisplay,
} from '@/services/delegates/courses/course-options-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreEvents, listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreCourseImageComponent } from '@/ui/course-image/course-image';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { openLink } from '@/ui/link/open-link';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { CoreRemindersDateComponent } from '@/ui/reminders/reminders-date';
import { askKey } from '../enrolment/ask-key';
import { CoreEnrolHelper } from '../enrolment/enrol-helper';
import type { CoreEnrolmentMethod } from '../enrolment/enrolment.contract';
import { shortNameOf } from '../short-name';
import { CoreCourseContactsComponent } from './contacts';
import { type CourseSummary, readSummary, type SummarisedCourse } from './read-summary';

/** What a course tells about itself, and the ways into it: as a page, or above the page of the course. */
@Component({
  selector: 'page-core-course-summary',
  templateUrl: './summary-page.html',
  styleUrl: './summary-page.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleFooterDirective,
    CoreCollapsibleItemDirective,
    CoreCourseContactsComponent,
    CoreCourseImageComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CorePageContentComponent,
    CoreProgressBarComponent,
    CoreRefreshComponent,
    CoreRemindersDateComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreCourseSummaryPage implements OnInit {
  /** Given by those who open it as a modal. Pages get it from their address. */
  @Input() course?: SummarisedCourse;
  @Input() courseId = 0;

  isModal = false;
  courseUrl = '';

  protected readonly summary = pageContent({
    read: (options) => readSummary(this.courseId, this.course, this.site, options),
    expire: (siteId) =>
      CoreUtils.allPromisesIgnoringErrors([
        CoreCourses.invalidateUserCourses(siteId),
        CoreCourses.invalidateCoursesByField('id', this.courseId, siteId),
        CoreCourses.invalidateUserAdministrationOptions(siteId),
        CoreEnrolHelper.invalidateCourseMethods(this.courseId, siteId),
        CoreCourseOptionsDelegate.clearAndInvalidateCoursesOptions(),
      ]),
    failureText: 'core.courses.errorloadcourses',
  });
  protected readonly progress = computed(() => {
    const { progress, completionusertracked } = this.summary.value()?.course ?? {};

    return completionusertracked ? (progress ?? undefined) : undefined;
  });
  protected readonly customFields = computed(
    () => this.summary.value()?.course.customfields?.filter(({ value }) => value) ?? [],
  );
  protected readonly shortNameOf = shortNameOf;

  /** Whether people came for the course itself: they get there once they have joined. */
  private readonly goesOn = !!CoreNavigator.getRouteBooleanParam('goesOn');
  private readonly site = CoreSites.getRequiredCurrentSite();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);

  protected readonly displayOpenInBrowser = this.site.shouldDisplayInformativeLinks();

  constructor() {
    listen(
      CoreCoursesProvider.EVENT_MY_COURSES_UPDATED,
      ({ courseId, action }) => {
        if (courseId === this.courseId && action === CoreCoursesProvider.ACTION_ENROL) {
          void (this.goesOn ? this.goOn() : this.summary.reread());
        }
      },
      this.site.id,
    );
    listen(
      CoreCourseProvider.PROGRESS_UPDATED,
      ({ courseId, progress }) => {
        if (courseId === this.courseId) {
          this.summary.change((summary) => ({
            ...summary,
            course: { ...summary.course, progress, completionusertracked: true },
          }));
        }
      },
      this.site.id,
    );
  }

  ngOnInit(): void {
    this.isModal = !!this.course;
    this.course ??= CoreNavigator.getRouteParam('course');
    this.courseId = this.course?.id ?? CoreNavigator.getRouteNumberParam('courseId') ?? 0;
    this.courseUrl = `${this.site.getURL()}/course/view.php?id=${this.courseId}`;
  }

  /** Above the page of a course that people take part in, there may be nothing left to offer. */
  protected hasWaysIn({ isEnrolled, courseMenuHandlers }: CourseSummary): boolean {
    return !this.isModal || !isEnrolled || courseMenuHandlers.length > 0;
  }

  protected closeModal(): void {
    void UiModals.dismiss();
  }

  /** What people who can't join by themselves are told. */
  protected whyNoJoining({ knowsMethods, guestMethod }: CourseSummary): string {
    if (guestMethod) {
      return guestMethod.needskey
        ? 'core.courses.guestsonlywithpassword'
        : 'core.courses.guestsonly';
    }

    return knowsMethods ? 'core.courses.notenrollable' : 'core.courses.connecttojoin';
  }

  protected async openCourse(summary: CourseSummary, selectedTab?: string): Promise<void> {
    const { course, guestMethod, isGuest } = summary;
    if (guestMethod?.needskey) {
      const question = {
        title: 'core.courses.guestpassword',
        placeholder: 'core.courses.password',
        submit: 'core.course.viewcourse',
      };
      const isIn = await askKey(question, (password) =>
        CoreEnrolHelper.enterAsGuest(guestMethod, password, this.site.id),
      );
      if (!isIn) {
        return;
      }
      // What is stored says so too, for a time without a connection.
      await this.summary.reread();
      if (!(await CoreNavigator.isInSight(this.element))) {
        return;
      }
    }
    const params = { isGuest, selectedTab };
    await CoreCourseHelper.openCourse(course, { params });
  }

  protected async openMenuItem(
    summary: CourseSummary,
    { name, data }: CoreCourseOptionsHandlerToDisplay,
  ): Promise<void> {
    if (data.open) {
      this.closeModal();
      await data.open();
    } else if (this.isModal) {
      // The page of the course lies below.
      CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { name });
      this.closeModal();
    } else {
      await this.openCourse(summary, name);
    }
  }

  protected async enrolMe({ course, selfEnrolInstances }: CourseSummary): Promise<void> {
    const { site } = this;
    if (!selfEnrolInstances.length) {
      return this.enrolInBrowser();
    }

    const method = await CoreUtils.ignoreErrors(chooseMethod(selfEnrolInstances));
    if (!method) {
      return;
    }
    if (method.needskey) {
      const question = {
        title: 'core.courses.enrolmentkey',
        placeholder: 'core.courses.key',
        submit: 'core.courses.enrolme',
      };
      await askKey(question, (key) => CoreEnrolHelper.join(course, method, key, site.id));
    } else {
      await CoreDomUtils.showOperationModals('core.loading', true, () =>
        CoreEnrolHelper.join(course, method, undefined, site.id),
      );
    }
  }

  private async goOn(): Promise<void> {
    await CoreNavigator.untilInSight(this.element);
    await CoreNavigator.navigateToSitePath(`${CORE_COURSE_PAGE_NAME}/${this.courseId}`, {
      replace: true,
    });
  }

  /** The site's own page knows how to take a payment, and the like. */
  private async enrolInBrowser(): Promise<void> {
    const comesBack = CorePlatform.resume.pipe(first(), takeUntilDestroyed(this.destroyRef));
    comesBack.subscribe(async () => {
      await this.summary.refresh();
      const { course, isEnrolled } = this.summary.value() ?? {};
      if (course && isEnrolled) {
        await CoreEnrolHelper.announceEnrolment(course, this.site.id);
      }
    });
    await openLink(`${this.site.getURL()}/enrol/index.php?id=${this.courseId}`);
  }
}

/** Asks when there are several. Fails when the person gives up. */
async function chooseMethod(methods: CoreEnrolmentMethod[]): Promise<CoreEnrolmentMethod> {
  if (methods.length === 1) {
    return methods[0];
  }

  return CoreDomUtils.showConfirm<CoreEnrolmentMethod>(
    '',
    Translate.instant('core.courses.choosemethod'),
    Translate.instant('core.courses.enrolme'),
    undefined,
    {
      inputs: methods.map((value, index) => ({
        type: 'radio',
        label: value.name,
        value,
        checked: !index,
      })),
    },
  );
}
