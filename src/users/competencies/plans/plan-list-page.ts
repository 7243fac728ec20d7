/*
 * Lists the learning plans of one person, the one in the route or else whoever is signed in. Its
 * base class works with the source that `getSource` supplies, and `logView` reads the person back
 * from that source instead of asking the route again.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { type AddonCompetencyListedPlan, AddonCompetencyPlansSource } from './plans-source';

/** Somebody's learning plans. */
@Component({
  selector: 'page-addon-competency-planlist',
  templateUrl: './plan-list-page.html',
  styles: `
    ion-badge {
      max-width: 40%;
      white-space: normal;
    }
  `,
  imports: [
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreListComponent,
    CoreListItemDirective,
    CorePageHeaderComponent,
    IonBadge,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  // Its lists change in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonCompetencyPlanListPage extends CoreListPage<
  AddonCompetencyListedPlan,
  AddonCompetencyPlansSource
> {
  protected getSource(): AddonCompetencyPlansSource {
    // `AddonCompetencyPlanPage` asks the tracker with the same class and the same parameter. Keep
    // the two alike, or swiping there would go through another list than this one.
    return CoreItemsSourcesTracker.getOrCreateSource(AddonCompetencyPlansSource, [
      CoreNavigator.getRouteNumberParam('userId'),
    ]);
  }

  protected override async logView(): Promise<void> {
    // The source has no id for the signed-in person, but the event names one, so it is filled in
    // here. With `userId=4` in the route it is 4, and without it the id of the current user.
    const userid = this.source.USER_ID ?? CoreSites.getCurrentSiteUserId();
    // Not waited for, so a slow event holds nothing up.
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'tool_lp_data_for_plans_page',
      name: Translate.instant('addon.competency.userplans'),
      data: { userid },
      url: `/admin/tool/lp/plans.php?userid=${userid}`,
    });
  }
}
