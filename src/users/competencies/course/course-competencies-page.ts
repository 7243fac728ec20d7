/*
 * Shows the competencies of a course with the ratings of one person, who is named by an optional
 * `userId` in the route. `content` drives the page: it reads through `readCompetencies`, expires
 * by the same ids, and calls `logView` once there is something to see. The two open methods build
 * paths of the site from the ids instead of extending the current address, so they work the same
 * when the page is a tab of a course.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { PROFILES_RENEWED } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { AddonCompetency } from '../competency';
import type { AddonCompetencyCourseCompetencies } from '../competency.contract';
import { AddonCompetencyHelper } from '../competency-helper';
import { AddonCompetencyPathComponent } from '../competency-path';
import { ADDON_COMPETENCY_SUMMARY_PAGE_NAME, courseCompetenciesPath } from '../pages';
import { AddonCompetencyPersonComponent } from '../person';
import { AddonCompetencyRatingComponent } from '../rating';

/**
 * Puts the profile beside the site's answer, so that one read supplies the whole template.
 */
interface ShownCompetencies extends AddonCompetencyCourseCompetencies {
  /** Whose ratings these are, when they are somebody else's. */
  user?: CoreUserProfileRecord;
}

/** What a course teaches, and how far somebody is with that. */
@Component({
  selector: 'page-addon-competency-coursecompetencies',
  templateUrl: './course-competencies-page.html',
  styleUrls: ['../details.scss', './course-competencies-page.scss'],
  imports: [
    AddonCompetencyPathComponent,
    AddonCompetencyPersonComponent,
    AddonCompetencyRatingComponent,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreProgressBarComponent,
    CoreRefreshComponent,
    IonContent,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCompetencyCourseCompetenciesPage {
  readonly courseId = CoreNavigator.getRequiredRouteNumberParam('courseId');
  /**
   * Undefined when the route names nobody. It is passed on like that, both in reading and in
   * expiring.
   */
  readonly userId = CoreNavigator.getRouteNumberParam('userId');

  protected readonly content = pageContent({
    read: (options) => this.readCompetencies(options),
    // Needs the same course and person as the read, or a refresh could expire another answer than
    // the one shown.
    expire: (siteId) =>
      AddonCompetency.invalidateCourseCompetencies(this.courseId, this.userId, siteId),
    rereadOn: [PROFILES_RENEWED],
    // `logView` returns nothing, and the async arrow makes a promise of that.
    seen: async () => this.logView(),
    failureText: 'addon.competency.errorcoursecompetencies',
  });
  /** A tab of a course has the header of that course. */
  protected readonly isTab = !!CoreNavigator.getRouteData(CoreNavigator.getCurrentRoute()!)[
    'isCourseTab'
  ];

  async openCompetency(id: number): Promise<void> {
    // Keeps the person in the path, so that the next page shows the same one's rating. Course 11,
    // person 4 and competency 3 give `coursecompetencies/11;userId=4/3`.
    await CoreNavigator.navigateToSitePath(
      `${courseCompetenciesPath(this.courseId, this.userId)}/${id}`,
    );
  }

  async openCompetencySummary(id: number): Promise<void> {
    // Leaves the person out, as the summary is about the competency alone:
    // `coursecompetencies/11/3/summary`.
    await CoreNavigator.navigateToSitePath(
      `${courseCompetenciesPath(this.courseId)}/${id}/${ADDON_COMPETENCY_SUMMARY_PAGE_NAME}`,
    );
  }

  private async readCompetencies(options: CorePageReadOptions): Promise<ShownCompetencies> {
    const { courseId, userId } = this;
    // Both requests start together, as neither needs the other's answer. Only the competencies are
    // essential: if they fail, the whole read fails and the page can report it, while an error
    // with the profile is ignored and just leaves the name out.
    const [competencies, user] = await Promise.all([
      AddonCompetency.getCourseCompetencies(courseId, userId, options),
      CoreUtils.ignoreErrors(AddonCompetencyHelper.getProfile(userId, options.siteId)),
    ]);

    // `user` stands last, so it would win over a field of that name in the site's answer.
    return { ...competencies, user };
  }

  private logView(): void {
    // Only the app's analytics hear of this view; there is no separate log call to the site as for
    // a single competency. The person is in `data`, but not in `url`.
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_competency_get_all_in_course',
      name: Translate.instant('addon.competency.coursecompetencies'),
      data: { courseid: this.courseId, userid: this.userId, category: 'competency' },
      url: `/admin/tool/lp/coursecompetencies.php?courseid=${this.courseId}`,
    });
  }
}
