import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreSharedFilesListComponent } from './shared-files-list';

/** What other apps have shared, as a part of the app's settings. */
@Component({
  selector: 'page-core-shared-files-list',
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start">
          <ion-back-button [text]="'core.back' | translate" />
        </ion-buttons>
        <ion-title>
          <h1>{{ 'core.sharedfiles.sharedfiles' | translate }}</h1>
        </ion-title>
      </ion-toolbar>
    </ion-header>
    <ion-content>
      <core-shared-files-list
        class="reading-width"
        [siteId]="siteId"
        [mimetypes]="mimetypes"
        [manage]="manage"
        [showSitePicker]="showSitePicker"
      />
    </ion-content>
  `,
  styles: 'core-shared-files-list { display: block }',
  imports: [
    CoreBackButton,
    CoreSharedFilesListComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSharedFilesListPage {
  protected readonly siteId = CoreNavigator.getRouteParam('siteId');
  protected readonly mimetypes = CoreNavigator.getRouteParam<string[]>('mimetypes') ?? [];
  protected readonly manage = CoreNavigator.getRouteBooleanParam('manage') ?? false;
  protected readonly showSitePicker = !CoreNavigator.getRouteParam('hideSitePicker');
}
