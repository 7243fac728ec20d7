/*
 * Loads one attempt with its answers, as named by the three ids in the route. The work hangs on
 * pageContent, which gets a function to read the data, one to expire what is stored, the event
 * that calls for another read, and one to log the view. Reading goes step by step, because each
 * request needs a value from the one before: the module leads to the activity, the activity's id
 * to the attempt, and the attempt to the person who made it.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUser, PROFILES_RENEWED } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import { ADDON_MOD_H5PACTIVITY_COMPONENT, AddonModH5PActivity } from '../h5pactivity-service';
import { AddonModH5PActivityAnswerComponent } from './answer';
import { logReport } from './log-report';
import { AddonModH5PActivityOutcomeComponent } from './outcome';

/** One attempt at a content, answer by answer. */
@Component({
  selector: 'page-addon-mod-h5pactivity-attempt-results',
  templateUrl: './results-page.html',
  styleUrl: './results-page.scss',
  imports: [
    AddonModH5PActivityAnswerComponent,
    AddonModH5PActivityOutcomeComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNoticeComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModH5PActivityAttemptResultsPage {
  protected readonly component = ADDON_MOD_H5PACTIVITY_COMPONENT;
  /**
   * A parameter missing from the route becomes 0, so the ids are numbers throughout.
   */
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  private readonly attemptId = CoreNavigator.getRouteNumberParam('attemptId') ?? 0;

  protected readonly content = pageContent({
    read: async (options) => {
      const { courseId, cmId, attemptId } = this;
      const activity = await AddonModH5PActivity.getH5PActivity(courseId, cmId, options);
      // Takes the activity's own id, not the module's; cmId goes along in the options.
      const attempt = await AddonModH5PActivity.getAttemptResults(activity.id, attemptId, {
        ...options,
        cmId,
      });
      // The profile is an extra: if it can't be read, the error is dropped and the attempt is
      // still returned, without a user.
      const user = await CoreUtils.ignoreErrors(
        CoreUser.getProfile(attempt.userid, courseId, true, options.siteId),
      );

      return { activity, attempt, user };
    },
    // Here the module id comes first, while getH5PActivity takes the course id first. Both are
    // numbers, so the compiler wouldn't notice a swap.
    expire: (siteId) => AddonModH5PActivity.invalidateContent(this.cmId, this.courseId, siteId),
    rereadOn: [PROFILES_RENEWED],
    // Passing undefined picks logReport's default type, VIEW_ITEM. The attempt's id is given, but
    // not the person's.
    seen: ({ activity }, siteId) =>
      logReport(activity, siteId, undefined, { attemptId: this.attemptId }),
  });
}
