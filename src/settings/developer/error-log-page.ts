import { JsonPipe } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { type CoreErrorLogEntry, CoreErrorLogStore } from '@/services/errors/error-log';
import { CoreText } from '@/services/text/text';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';

/** What went wrong since the app was opened. Each entry can be copied. */
@Component({
  selector: 'page-core-app-settings-error-log',
  templateUrl: './error-log-page.html',
  styleUrl: './error-log-page.scss',
  imports: [
    CoreBackButton,
    CoreCollapsibleItemDirective,
    CoreEmptyBoxComponent,
    CoreFormatDatePipe,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    JsonPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsErrorLogPage {
  readonly errorLogs = CoreErrorLogStore.getErrorLogs();

  async copyError(entry?: CoreErrorLogEntry): Promise<void> {
    await CoreText.copyToClipboard(JSON.stringify(entry ?? { errors: this.errorLogs }));
  }
}
