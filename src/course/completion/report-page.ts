import { ChangeDetectionStrategy, Component, OnInit } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { AddonCourseCompletion } from './completion';
import type { CoreCourseCompletionRecord } from './completion.contract';

const REQUIRED: Record<number, string> = {
  1: 'addon.coursecompletion.criteriarequiredall',
  2: 'addon.coursecompletion.criteriarequiredany',
};

/** How far somebody is in a course, and what is left to do. */
@Component({
  selector: 'page-addon-course-completion-report',
  templateUrl: './report-page.html',
  styleUrl: './report-page.scss',
  imports: [
    CoreLoadErrorComponent,
    CoreNoticeComponent,
    CoreBackButton,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCourseCompletionReportPage implements OnInit {
  courseId = 0;
  userId = 0;
  user?: CoreUserProfileRecord;
  completion?: CoreCourseCompletionRecord;
  statusText = '';
  showSelfComplete = false;
  /** Whether anybody follows how far the person is. */
  tracked = true;
  completionLoaded = false;
  /** Why there is nothing to see. */
  errorMessage?: string;

  protected readonly columns = [
    'criteriagroup',
    'criteria',
    'requirement',
    'status',
    'complete',
    'completiondate',
  ];
  /** A tab of a course has the header of that course. */
  protected readonly isTab = !!CoreNavigator.getRouteData(CoreNavigator.getCurrentRoute()!)[
    'isCourseTab'
  ];

  private readonly siteId = CoreSites.getCurrentSiteId();
  private isViewLogged = false;

  constructor() {
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId');
      this.userId = CoreNavigator.getRouteNumberParam('userId') || CoreSites.getCurrentSiteUserId();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  async ngOnInit(): Promise<void> {
    if (this.courseId) {
      await this.loadCompletion();
    }
  }

  protected get requiredText(): string | undefined {
    return REQUIRED[this.completion?.aggregation ?? 0];
  }

  async refreshCompletion(refresher?: HTMLIonRefresherElement): Promise<void> {
    const { courseId, userId, siteId } = this;
    await CoreUtils.ignoreErrors(
      AddonCourseCompletion.invalidateCourseCompletion(courseId, userId, siteId),
    );
    await this.loadCompletion();
    await refresher?.complete();
  }

  async completeCourse(): Promise<void> {
    await CoreDomUtils.showOperationModals('core.sending', true, async () => {
      await AddonCourseCompletion.markCourseAsSelfCompleted(this.courseId, this.siteId);
      await this.refreshCompletion();
    });
  }

  protected async loadCompletion(): Promise<void> {
    const { courseId, userId, siteId } = this;
    try {
      this.user = await CoreUser.getProfile(userId, courseId, true, siteId);
      const completion = await AddonCourseCompletion.getCompletion(courseId, userId, siteId);
      this.completion = completion;
      this.statusText = AddonCourseCompletion.getCompletedStatusText(completion);
      this.showSelfComplete = AddonCourseCompletion.canMarkSelfCompleted(userId, completion);
      this.tracked = true;
      this.errorMessage = undefined;
      this.logView();
    } catch (error) {
      this.noteFailure(error);
    }
    this.completionLoaded = true;
  }

  private noteFailure(error: unknown): void {
    if ((error as { errorcode?: string } | undefined)?.errorcode === 'notenroled') {
      this.tracked = false;
      this.errorMessage = undefined;
    } else if (this.completion) {
      void CoreDomUtils.showErrorModalDefault(
        error,
        'addon.coursecompletion.couldnotloadreport',
        true,
      );
    } else {
      this.errorMessage =
        CoreDomUtils.getErrorMessage(error) ||
        Translate.instant('addon.coursecompletion.couldnotloadreport');
    }
  }

  private logView(): void {
    if (!this.isViewLogged) {
      this.isViewLogged = true;
      const { courseId, userId } = this;
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM,
        ws: 'core_completion_get_course_completion_status',
        name: Translate.instant('addon.coursecompletion.coursecompletion'),
        data: { course: courseId, user: userId },
        url: `/blocks/completionstatus/details.php?course=${courseId}&user=${userId}`,
      });
    }
  }
}
