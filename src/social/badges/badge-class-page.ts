/*
 * Shows one badge that people can earn, found by the number in its route. The page content reads,
 * expires and logs the badge, and the two computed lists turn its value into lines for the details
 * component, following when that value changes.
 */
import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreExternalContentDirective } from '@/ui/external-content/external-content';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { AddonBadgesDetailsComponent, alignmentDetails } from './badge-details';
import { AddonBadges } from './badges';

/** A badge that people can earn. */
@Component({
  selector: 'page-addon-badges-badge-class',
  templateUrl: './badge-class-page.html',
  styleUrl: './badge-page.scss',
  imports: [
    AddonBadgesDetailsComponent,
    CoreExternalContentDirective,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    IonContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonBadgesBadgeClassPage {
  readonly badgeId = CoreNavigator.getRequiredRouteNumberParam('badgeId');

  /**
   * Stands below badgeId, as fields are set in order and the functions here use it. Reading and
   * expiring go by the same id, so that a refresh hits the entry that was read.
   */
  protected readonly badge = pageContent({
    read: (options) => AddonBadges.getBadgeClass(this.badgeId, options),
    expire: (siteId) => AddonBadges.invalidateBadgeClass(this.badgeId, siteId),
    seen: async ({ name }) =>
      CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM,
        ws: 'core_badges_get_badge',
        name,
        data: { id: this.badgeId, category: 'badges' },
        url: `/badges/badgeclass.php?id=${this.badgeId}`,
      }),
    failureText: 'addon.badges.errorgetting',
  });
  protected readonly details = computed(() => {
    // While there is no badge yet, the empty object leaves the values undefined, and the details
    // component skips such lines.
    const { name, issuer, coursefullname, courseid, description } = this.badge.value() ?? {};

    // A line with a courseId is rendered as markup, one without it as plain text. Here 0 counts as
    // given: the issuer is markup too, but passed on as not filtered by the site, while a course 7
    // counts as filtered.
    return [
      { label: 'core.name', value: name },
      { label: 'addon.badges.issuername', value: issuer, courseId: 0 },
      { label: 'core.course', value: coursefullname, courseId: courseid ?? 0 },
      { label: 'core.description', value: description },
    ];
  });
  protected readonly alignment = computed(() => alignmentDetails(this.badge.value()?.alignment));
}
