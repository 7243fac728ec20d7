import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreModals } from '@/services/dialogs/modals';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import type { CoreReportBuilderDetails } from './report-builder.contract';
import { CoreReportBuilderReportDetailComponent } from './report-detail';

/** A report on a page of its own. */
@Component({
  selector: 'core-report-builder-report',
  templateUrl: './report-page.html',
  styles: `
    ion-title {
      line-height: var(--line-height-title);
    }
    h1 + span {
      display: block;
      color: var(--text-quiet);
      font-size: var(--text-small);
      font-weight: normal;
    }
  `,
  imports: [
    CoreBackButton,
    CoreFormatTextComponent,
    CoreRefreshComponent,
    CoreReportBuilderReportDetailComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreReportBuilderReportPage {
  readonly reportId = CoreNavigator.getRequiredRouteParam('id');

  protected readonly reportDetail = signal<CoreReportBuilderDetails | undefined>(undefined);

  async openInfo(): Promise<void> {
    const { CoreReportBuilderReportSummaryComponent } = await import('./report-summary');
    await CoreModals.openSideModal({
      component: CoreReportBuilderReportSummaryComponent,
      componentProps: { reportDetail: this.reportDetail() },
    });
  }
}
