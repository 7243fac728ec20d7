/*
 * Shows a competency by itself, without anybody's rating, and leads from there to related ones.
 * The id comes from the route, `content` reads, expires and logs by that id, and `page` builds on
 * `content`. Other competencies open under the same parent path, so the page works below a course
 * as well as below a plan.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreItemComponent } from '@/ui/list/item';
import { itemPage } from '@/ui/list/item-page';
import { pageContent } from '@/ui/page-content/page-content';
import { CoreUserDetailComponent } from '../../components/user-detail';
import { AddonCompetency } from '../competency';
import { AddonCompetencyPathComponent } from '../competency-path';
import { ADDON_COMPETENCY_SUMMARY_PAGE_NAME } from '../pages';

/** What a competency is, whoever is to have it. */
@Component({
  selector: 'page-addon-competency-competency-summary',
  templateUrl: './summary-page.html',
  imports: [
    AddonCompetencyPathComponent,
    CoreFormatTextComponent,
    CoreItemComponent,
    CoreUserDetailComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonCompetencyCompetencySummaryPage {
  readonly competencyId = CoreNavigator.getRequiredRouteNumberParam('competencyId');

  protected readonly content = pageContent({
    read: (options) => AddonCompetency.getCompetencySummary(this.competencyId, options),
    expire: (siteId) => AddonCompetency.invalidateCompetencySummary(this.competencyId, siteId),
    // The name for the log comes from the summary that was read, so there is nothing to log before
    // a read succeeds.
    seen: (summary, siteId) => this.logView(summary.competency.competency.shortname, siteId),
    failureText: 'addon.competency.errorsummary',
  });
  /**
   * Fields are set in the order they stand in, so this must stay below `content`.
   */
  protected readonly page = itemPage(this.content);

  /**
   * Taken while the page is created, when the current route is its own. Later the current route
   * may be another one.
   */
  private readonly path = CoreNavigator.getRouteFullPath(CoreNavigator.getCurrentRoute()!);

  async openCompetencySummary(id: number): Promise<void> {
    // Drops the last two parts, the id and the page name. From `a/3/summary` this leaves `a`, and
    // competency 5 then opens at `a/5/summary`.
    const siblings = this.path.split('/').slice(0, -2).join('/');
    await CoreNavigator.navigate(`${siblings}/${id}/${ADDON_COMPETENCY_SUMMARY_PAGE_NAME}`);
  }

  private async logView(name: string, siteId: string): Promise<void> {
    const id = this.competencyId;
    // An error of the site's log is ignored, so the analytics event still follows.
    await CoreUtils.ignoreErrors(AddonCompetency.logCompetencyView(id, siteId));
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_competency_competency_viewed',
      name,
      data: { competencyId: id, category: 'competency' },
      url: `/admin/tool/lp/user_competency.php?id=${id}`,
    });
  }
}
