import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser, PROFILES_RENEWED } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonCourseCompletion } from './completion';
import type { CoreCourseCompletionRecord } from './completion.contract';

const REQUIRED: Record<number, string> = {
  1: 'addon.coursecompletion.criteriarequiredall',
  2: 'addon.coursecompletion.criteriarequiredany',
};

interface CompletionReport {
  user: CoreUserProfileRecord;
  /** Nothing where nobody follows how far the person is. */
  completion?: CoreCourseCompletionRecord;
  statusText?: string;
  requiredText?: string;
  showSelfComplete?: boolean;
}

/** How far somebody is in a course, and what is left to do. */
@Component({
  selector: 'page-addon-course-completion-report',
  templateUrl: './report-page.html',
  styleUrl: './report-page.scss',
  imports: [
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNoticeComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonContent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCourseCompletionReportPage {
  courseId = 0;
  userId = 0;

  protected readonly report = pageContent({
    read: (options) => this.readReport(options),
    expire: (siteId) =>
      AddonCourseCompletion.invalidateCourseCompletion(this.courseId, this.userId, siteId),
    isLive: () => true,
    rereadOn: [PROFILES_RENEWED],
    seen: async ({ completion }) => completion && this.logView(),
    failureText: 'addon.coursecompletion.couldnotloadreport',
  });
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

  constructor() {
    try {
      this.courseId = CoreNavigator.getRequiredRouteNumberParam('courseId');
      this.userId = CoreNavigator.getRouteNumberParam('userId') || CoreSites.getCurrentSiteUserId();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      void CoreNavigator.back();
    }
  }

  async completeCourse(): Promise<void> {
    await CoreDomUtils.showOperationModals('core.sending', true, async () => {
      await AddonCourseCompletion.markCourseAsSelfCompleted(this.courseId, this.report.siteId);
      await this.report.refresh();
    });
  }

  private async readReport(options: CorePageReadOptions): Promise<CompletionReport> {
    const { courseId, userId } = this;
    const user = await CoreUser.getProfile(userId, courseId, true, options.siteId);
    try {
      const completion = await AddonCourseCompletion.getCompletion(courseId, userId, options);

      return {
        user,
        completion,
        statusText: AddonCourseCompletion.getCompletedStatusText(completion),
        requiredText: REQUIRED[completion.aggregation],
        showSelfComplete: AddonCourseCompletion.canMarkSelfCompleted(userId, completion),
      };
    } catch (error) {
      if ((error as { errorcode?: string }).errorcode === 'notenroled') {
        return { user };
      }
      throw error;
    }
  }

  private logView(): void {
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
