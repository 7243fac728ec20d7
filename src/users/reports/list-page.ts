import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreListItemsComponent } from '@/ui/list/list-items';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import type { CoreReportBuilderSummary } from './report-builder.contract';
import { CoreReportBuilderReportsSource } from './reports-source';

/** The reports that the site offers to somebody. */
@Component({
  selector: 'core-report-builder-list',
  templateUrl: './list-page.html',
  imports: [
    CoreFormatTextComponent,
    CoreListItemsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    IonContent,
    IonItem,
    IonLabel,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  // Its lists change in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreReportBuilderListPage extends CoreListPage<
  CoreReportBuilderSummary,
  CoreReportBuilderReportsSource
> {
  protected getSource(): CoreReportBuilderReportsSource {
    return CoreItemsSourcesTracker.getOrCreateSource(CoreReportBuilderReportsSource, []);
  }

  protected override async logView(): Promise<void> {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_reportbuilder_list_reports',
      name: Translate.instant('core.reportbuilder.reports'),
      data: { category: 'reportbuilder' },
      url: '/reportbuilder/index.php',
    });
  }
}
