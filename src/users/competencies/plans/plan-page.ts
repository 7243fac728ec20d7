/*
 * Shows one learning plan with its competencies and, for somebody else's plan, that person.
 * `content` reads the plan by the id in the route, and `readPlan` adds what the site's answer
 * lacks: a name for the status and the profile. `page` joins this content to the list of plans, so
 * that people can move between them. A competency opens below the address of the plan itself.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { PROFILES_RENEWED } from '@/services/user/user';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreItemComponent } from '@/ui/list/item';
import { itemPage } from '@/ui/list/item-page';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreProgressBarComponent } from '@/ui/progress-bar/progress-bar';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreUserDetailComponent } from '../../components/user-detail';
import { AddonCompetency } from '../competency';
import type { AddonCompetencyPlanData } from '../competency.contract';
import { AddonCompetencyHelper } from '../competency-helper';
import { AddonCompetencyPersonComponent } from '../person';
import { AddonCompetencyRatingComponent } from '../rating';
import { AddonCompetencyPlansSource } from './plans-source';

/**
 * The site's answer and what `readPlan` adds to it, so that the template needs no further lookups.
 */
interface ShownPlan extends AddonCompetencyPlanData {
  statusname: string;
  /** Whose plan it is, when it is somebody else's. */
  user?: CoreUserProfileRecord;
}

/** What somebody is to learn by when, and how far they are. Swiping leads to their next plan. */
@Component({
  selector: 'page-addon-competency-plan',
  templateUrl: './plan-page.html',
  styleUrl: '../details.scss',
  imports: [
    AddonCompetencyPersonComponent,
    AddonCompetencyRatingComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreItemComponent,
    CoreProgressBarComponent,
    CoreUserDetailComponent,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCompetencyPlanPage {
  readonly planId = CoreNavigator.getRequiredRouteNumberParam('planId');

  /**
   * Reading and expiring go by the plan's id alone. The person is not needed for that, as the plan
   * says whose it is.
   */
  protected readonly content = pageContent({
    read: (options) => this.readPlan(options),
    expire: (siteId) => AddonCompetency.invalidateLearningPlan(this.planId, siteId),
    rereadOn: [PROFILES_RENEWED],
    // Logs by the name that was read, so a plan that could not be read is not logged.
    seen: async ({ plan }) => this.logView(plan.name),
    failureText: 'addon.competency.errorplan',
  });
  /**
   * Uses `content`, so it has to stay below it. The neighbours come from the source for the
   * `userId` in the route, as on the list page, and not from the owner named in the plan, who is
   * not known until it has been read.
   */
  protected readonly page = itemPage(
    this.content,
    new CoreBesideList(
      CoreItemsSourcesTracker.getOrCreateSource(AddonCompetencyPlansSource, [
        CoreNavigator.getRouteNumberParam('userId'),
      ]),
    ),
  );

  /**
   * Kept from the creation of the page, when the current route is its own.
   */
  private readonly path = CoreNavigator.getRouteFullPath(CoreNavigator.getCurrentRoute()!);

  async openCompetency(id: number): Promise<void> {
    // A competency's address continues the plan's: from `a/2/plan`, competency 3 opens at
    // `a/2/plan/3`.
    await CoreNavigator.navigate(`${this.path}/${id}`);
  }

  private async readPlan(options: CorePageReadOptions): Promise<ShownPlan> {
    // Has to come before the profile, because only the plan tells whose it is. So the two requests
    // run one after the other, unlike on the page of a course.
    const data = await AddonCompetency.getLearningPlan(this.planId, options);
    const { status, userid } = data.plan;

    // An error with the profile is ignored: the plan is shown all the same, without the person.
    // The added fields follow the spread, so they win over fields of the same name.
    return {
      ...data,
      statusname: AddonCompetencyHelper.getPlanStatusName(status),
      user: await CoreUtils.ignoreErrors(AddonCompetencyHelper.getProfile(userid, options.siteId)),
    };
  }

  private logView(name: string): void {
    // The name is the plan's own, not a translated title as for the list of plans.
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'tool_lp_data_for_plan_page',
      name,
      data: { category: 'competency', planid: this.planId },
      url: `/admin/tool/lp/plan.php?id=${this.planId}`,
    });
  }
}
