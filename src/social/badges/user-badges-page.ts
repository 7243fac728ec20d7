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
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreExternalContentDirective } from '@/ui/external-content/external-content';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { isExpired } from './badges';
import type { AddonBadgesIssuedBadge } from './badges.contract';
import { AddonBadgesUserBadgesSource } from './user-badges-source';

/** The badges that somebody has earned. */
@Component({
  selector: 'page-addon-badges-user-badges',
  templateUrl: './user-badges-page.html',
  styles: `
    img {
      width: 3rem;
      height: 3rem;
      object-fit: contain;
    }
  `,
  imports: [
    CoreExternalContentDirective,
    CoreFormatDatePipe,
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
export class AddonBadgesUserBadgesPage extends CoreListPage<
  AddonBadgesIssuedBadge,
  AddonBadgesUserBadgesSource
> {
  protected readonly currentTime = CoreTimeUtils.timestamp();
  protected readonly isExpired = isExpired;

  protected getSource(): AddonBadgesUserBadgesSource {
    const courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;

    return CoreItemsSourcesTracker.getOrCreateSource(AddonBadgesUserBadgesSource, [
      courseId === CoreSites.getCurrentSiteHomeId() ? 0 : courseId,
      CoreNavigator.getRouteNumberParam('userId') ?? CoreSites.getCurrentSiteUserId(),
    ]);
  }

  protected override async logView(): Promise<void> {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_badges_view_user_badges',
      name: Translate.instant('addon.badges.badges'),
      data: { courseId: this.source.COURSE_ID, category: 'badges' },
      url: '/badges/mybadges.php',
    });
  }
}
