import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { UiModals } from '@/services/dialogs/ui-overlays';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserDetailComponent } from '../components/user-detail';
import type { CoreReportBuilderDetails } from './report-builder.contract';

/** What a report is about, and who has made it so. */
@Component({
  selector: 'core-report-builder-report-summary',
  templateUrl: './report-summary.html',
  styles: `
    div {
      padding: var(--space-4);
    }
  `,
  imports: [
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreUserDetailComponent,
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
export class CoreReportBuilderReportSummaryComponent {
  /** Nothing while the report is on its way. */
  @Input() reportDetail?: CoreReportBuilderDetails;

  protected close(): void {
    void UiModals.dismiss();
  }
}
