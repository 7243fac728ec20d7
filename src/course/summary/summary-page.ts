import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  inject,
  Input,
  OnDestroy,
  OnInit,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFooter } from '@ionic/angular/ion-footer';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';
import { first } from 'rxjs';

import { CorePlatform } from '@/platform/platform';
import { CORE_COURSE_PAGE_NAME, CoreCourseProvider } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import type { CoreCourseRecord, CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { CoreCourses, CoreCoursesProvider } from '@/services/course/courses';
import {
  CoreCourseOptionsDelegate,
  type CoreCourseOptionsHandlerToDisplay,
} from '@/services/delegates/courses/course-options-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import {
  type CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreCourseImageComponent } from '@/ui/course-image/course-image';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { openLink } from '@/ui/link/open-link';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { CoreRemindersDateComponent } from '@/ui/reminders/reminders-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import { askKey } from '../enrolment/ask-key';
import { CoreEnrolHelper } from '../enrolment/enrol-helper';
import type { CoreEnrolmentMethod } from '../enrolment/enrolment.contract';
import { shortNameOf } from '../short-name';

/** From so many teachers on, their list is closed at first. */
const MANY_CONTACTS = 5;

/** What a course tells about itself, and the ways into it: as a page, or above the page of the course. */
@Component({
  selector: 'page-core-course-summary',
  templateUrl: './summary-page.html',
  styleUrl: './summary-page.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleItemDirective,
    CoreCourseImageComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreProgressBarComponent,
    CoreRemindersDateComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    IonButton,
    IonButtons,
    IonContent,
    IonFooter,
    IonHeader,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseSummaryPage implements OnInit, OnDestroy {
  /** Given by those who open it as a modal. Pages get it from their address. */
  @Input() course?: CoreCourseRecord & Partial<CoreEnrolledCourseRecord>;
  @Input() courseId = 0;

  isModal = false;
  dataLoaded = false;
  progress?: number;
  courseUrl = '';
  displayOpenInBrowser = false;
  isTeacher = false;
  contactsExpanded = false;
  isEnrolled = false;
  canAccessCourse = false;
  selfEnrolInstances: CoreEnrolmentMethod[] = [];
  hasBrowserEnrolments = false;
  courseMenuHandlers: CoreCourseOptionsHandlerToDisplay[] = [];

  /** Why there is no course to show. */
  protected errorMessage?: string;
  /** False when it can't be found out now how to come in. */
  protected knowsMethods = true;

  /** Whether people came for the course itself: they get there once they have joined. */
  private readonly goesOn = !!CoreNavigator.getRouteBooleanParam('goesOn');
  private guestMethod?: CoreEnrolmentMethod;
  private readonly site = CoreSites.getRequiredCurrentSite();
  private readonly destroyRef = inject(DestroyRef);
  private readonly observers = [
    CoreEvents.on(
      CoreCoursesProvider.EVENT_MY_COURSES_UPDATED,
      ({ courseId, action }) => {
        if (courseId === this.courseId && action === CoreCoursesProvider.ACTION_ENROL) {
          void (this.goesOn ? this.goOn() : this.load());
        }
      },
      this.site.id,
    ),
    CoreEvents.on(
      CoreCourseProvider.PROGRESS_UPDATED,
      ({ courseId, progress }) => {
        if (courseId === this.courseId) {
          this.progress = progress ?? undefined;
        }
      },
      this.site.id,
    ),
  ];

  async ngOnInit(): Promise<void> {
    this.isModal = !!this.course;
    this.course ??= CoreNavigator.getRouteParam('course');
    this.courseId = this.course?.id ?? CoreNavigator.getRouteNumberParam('courseId') ?? 0;
    this.courseUrl = `${this.site.getURL()}/course/view.php?id=${this.courseId}`;
    this.displayOpenInBrowser = this.site.shouldDisplayInformativeLinks();
    // At once with what is stored, of whatever age, and then with what the site says now.
    await this.load(CoreSitesReadingStrategy.CACHE_FIRST);
    if (!this.errorMessage) {
      await this.load();
    }
  }

  ngOnDestroy(): void {
    this.observers.forEach((observer) => observer.off());
  }

  protected get hasManyContacts(): boolean {
    return (this.course?.contacts?.length ?? 0) >= MANY_CONTACTS;
  }

  protected get shortName(): string | undefined {
    return this.course && shortNameOf(this.course);
  }

  protected get customFields() {
    return this.course?.customfields?.filter(({ value }) => value) ?? [];
  }

  /** Above the page of a course that people take part in, there may be nothing left to offer. */
  protected get hasWaysIn(): boolean {
    return !this.isModal || !this.isEnrolled || this.courseMenuHandlers.length > 0;
  }

  protected closeModal(): void {
    void UiModals.dismiss();
  }

  protected toggleContacts(): void {
    this.contactsExpanded = !this.contactsExpanded;
  }

  protected async refreshData(refresher: HTMLIonRefresherElement): Promise<void> {
    await this.invalidate();
    await this.load();
    await refresher.complete();
  }

  protected async tryAgain(): Promise<void> {
    this.dataLoaded = false;
    await this.load();
  }

  protected async openCourse(selectedTab?: string): Promise<void> {
    const { course, guestMethod, isEnrolled } = this;
    if (!isEnrolled && guestMethod?.needskey) {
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
      await this.load();
    }
    const params = { isGuest: !isEnrolled && !this.site.isAdmin(), selectedTab };
    await CoreCourseHelper.openCourse(course!, { params });
  }

  protected async openMenuItem({ name, data }: CoreCourseOptionsHandlerToDisplay): Promise<void> {
    if (data.open) {
      this.closeModal();
      await data.open();
    } else if (this.isModal) {
      // The page of the course lies below.
      CoreEvents.trigger(CoreEvents.SELECT_COURSE_TAB, { name });
      this.closeModal();
    } else {
      await this.openCourse(name);
    }
  }

  protected async enrolMe(): Promise<void> {
    const { course, selfEnrolInstances, site } = this;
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
      await askKey(question, (key) => CoreEnrolHelper.join(course!, method, key, site.id));
    } else {
      await CoreDomUtils.showOperationModals('core.loading', true, () =>
        CoreEnrolHelper.join(course!, method, undefined, site.id),
      );
    }
  }

  private async goOn(): Promise<void> {
    await CoreNavigator.navigateToSitePath(`${CORE_COURSE_PAGE_NAME}/${this.courseId}`, {
      replace: true,
    });
  }

  /** The site's own page knows how to take a payment, and the like. */
  private async enrolInBrowser(): Promise<void> {
    const comesBack = CorePlatform.resume.pipe(first(), takeUntilDestroyed(this.destroyRef));
    comesBack.subscribe(async () => {
      await this.invalidate();
      await this.load();
      if (this.isEnrolled) {
        await CoreEnrolHelper.announceEnrolment(this.course!, this.site.id);
      }
    });
    await openLink(`${this.site.getURL()}/enrol/index.php?id=${this.courseId}`);
  }

  private async invalidate(): Promise<void> {
    const { courseId, site } = this;
    await Promise.allSettled([
      CoreCourses.invalidateUserCourses(site.id),
      CoreCourses.invalidateCoursesByField('id', courseId, site.id),
      CoreCourses.invalidateUserAdministrationOptions(site.id),
      CoreEnrolHelper.invalidateCourseMethods(courseId, site.id),
      CoreCourseOptionsDelegate.clearAndInvalidateCoursesOptions(),
    ]);
  }

  private async load(readingStrategy?: CoreSitesReadingStrategy): Promise<void> {
    const options = { siteId: this.site.id, readingStrategy };
    try {
      await this.fetchCourse(options);
      this.errorMessage = undefined;
    } catch (error) {
      // The list from which people come knows the course too.
      if (!this.course) {
        this.errorMessage =
          CoreDomUtils.getErrorMessage(error) || Translate.instant('core.courses.errorloadcourses');
      }
    }
    if (this.course) {
      await this.fetchWaysIn(this.course, options);
    }
    this.dataLoaded = true;
  }

  private async fetchCourse(options: CoreSitesCommonWSOptions): Promise<void> {
    const { courseId } = this;
    const ownCourses = await CoreUtils.ignoreErrors(CoreCourses.getUserCourses(options), []);
    const own = ownCourses.find(({ id }) => id === courseId);
    this.isEnrolled = !!own;
    const [course] = await CoreCourses.getCoursesByField('id', courseId, options).catch((error) => {
      // What the person's own list tells is better than nothing.
      return own ? [own] : Promise.reject(error);
    });
    if (!course && !own) {
      throw new CoreError(Translate.instant('core.courses.notfound'));
    }
    this.course = { ...course, ...own };
    const { progress, completionusertracked } = this.course;
    this.progress = completionusertracked ? (progress ?? undefined) : undefined;
  }

  private async fetchWaysIn(
    course: CoreCourseRecord,
    options: CoreSitesCommonWSOptions,
  ): Promise<void> {
    const { courseId, isEnrolled, site } = this;
    const methods = isEnrolled
      ? []
      : await CoreEnrolHelper.getCourseMethods(course, options).catch((error) =>
          CoreUtils.isWebServiceError(error) ? [] : undefined,
        );
    const open = methods?.filter(({ isopen }) => isopen) ?? [];
    this.knowsMethods = !!methods;
    this.selfEnrolInstances = open.filter(({ type }) => type === 'self');
    this.guestMethod = open.find(({ type }) => type === 'guest');
    this.hasBrowserEnrolments = open.some(({ type }) => type !== 'self' && type !== 'guest');
    this.canAccessCourse = isEnrolled || site.isAdmin() || !!this.guestMethod;

    const rights = this.canAccessCourse
      ? await CoreUtils.ignoreErrors(CoreCourses.getUserAdministrationOptions([courseId], options))
      : undefined;
    this.isTeacher = !!rights?.[courseId]?.['update'];
    const isGuest = !isEnrolled && !site.isAdmin();
    this.courseMenuHandlers =
      this.canAccessCourse && !this.guestMethod?.needskey
        ? await CoreCourseOptionsDelegate.getHandlersToDisplay(course, false, isGuest)
        : [];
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
