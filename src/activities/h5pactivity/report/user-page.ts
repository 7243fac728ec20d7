/*
 * Gathers what the page shows about one person: the activity, the attempts, the scored ones and
 * the profile. The person is the one in the route or, without one, the current user. pageContent
 * gets the functions that read, expire and log, and two events after which to read again, since
 * both new work and a renewed profile can change what is shown. From here a chosen attempt leads
 * on to its results.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUser, PROFILES_RENEWED } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import { AddonModH5PActivity, type AddonModH5PActivityAttempt } from '../h5pactivity-service';
import { AddonModH5PActivityAttemptListComponent } from './attempt-list';
import { logReport } from './log-report';
import { openPage } from './open-page';

/** The attempts of one person at a content. */
@Component({
  selector: 'page-addon-mod-h5pactivity-user-attempts',
  templateUrl: './user-page.html',
  styles: `
    h3 {
      margin: var(--space-6) var(--space-4) var(--space-2);
    }
  `,
  imports: [
    AddonModH5PActivityAttemptListComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    IonContent,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModH5PActivityUserAttemptsPage {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  /**
   * Has to stay above userId, and userId above isCurrentUser: fields are set in the order they are
   * written, and the later ones read the earlier.
   */
  private readonly ownId = CoreSites.getCurrentSiteUserId();
  /**
   * Uses || where the ids above use ??, so a userId of 0 also falls back to the current user.
   */
  private readonly userId = CoreNavigator.getRouteNumberParam('userId') || this.ownId;
  protected readonly isCurrentUser = this.userId === this.ownId;

  protected readonly content = pageContent({
    read: async (options) => {
      const { courseId, cmId, userId } = this;
      const activity = await AddonModH5PActivity.getH5PActivity(courseId, cmId, options);
      // Both requests can run at once, as the person is known beforehand; only the activity's id
      // had to be fetched first. A failed request for the attempts fails the whole read, a failed
      // profile doesn't.
      const [{ attempts, scored }, user] = await Promise.all([
        AddonModH5PActivity.getUserAttempts(activity.id, { ...options, cmId, userId }),
        CoreUtils.ignoreErrors(CoreUser.getProfile(userId, courseId, true, options.siteId)),
      ]);

      return { activity, attempts, scored, user };
    },
    expire: (siteId) => AddonModH5PActivity.invalidateContent(this.cmId, this.courseId, siteId),
    rereadOn: [ACTIVITY_WORK_CHANGED, PROFILES_RENEWED],
    // Logs the resolved id, so a visit to one's own attempts carries it too, even if the route had
    // none.
    seen: ({ activity }, siteId) => logReport(activity, siteId, undefined, { userId: this.userId }),
  });

  protected async openAttempt({ id }: AddonModH5PActivityAttempt): Promise<void> {
    // An attempt with id 12 opens attemptresults/12 below the same course and module.
    await openPage(this.courseId, this.cmId, `attemptresults/${id}`);
  }
}
