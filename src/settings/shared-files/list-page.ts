/*
 * Shows the list of shared files as a page that is steered by its route parameters. They are read
 * once, when the page is created, and handed to the list with defaults for those that are missing.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSharedFilesListComponent } from './shared-files-list';

/** What other apps have shared, as a part of the app's settings. */
@Component({
  selector: 'page-core-shared-files-list',
  template: `
    <core-page-header>{{ 'core.sharedfiles.sharedfiles' | translate }}</core-page-header>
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
  imports: [CorePageHeaderComponent, CoreSharedFilesListComponent, IonContent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSharedFilesListPage {
  protected readonly siteId = CoreNavigator.getRouteParam('siteId');
  protected readonly mimetypes = CoreNavigator.getRouteParam<string[]>('mimetypes') ?? [];
  /**
   * The entry in the settings' list sends true. Opened without the parameter, the page hands on
   * false.
   */
  protected readonly manage = CoreNavigator.getRouteBooleanParam('manage') ?? false;
  /**
   * The parameter says the opposite of the input, so the picker shows when it is missing.
   */
  protected readonly showSitePicker = !CoreNavigator.getRouteParam('hideSitePicker');
}
