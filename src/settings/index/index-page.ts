/*
 * Lists the sections of the settings and opens them in a split view. A list manager gets the items
 * from a CoreSettingsSectionsSource, which the tracker finds or creates. Once the view exists, the
 * page loads the items and then gives the split view to the manager, which it destroys when the
 * page goes.
 */
import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CorePagedListManager } from '@/services/lists/paged-list-manager';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreSettingsSectionsSource } from './sections-source';

/** The parts of the app's settings. */
@Component({
  selector: 'page-core-settings-index',
  templateUrl: './index-page.html',
  imports: [
    CorePageHeaderComponent,
    CoreSplitViewComponent,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSettingsIndexPage implements AfterViewInit, OnDestroy {
  readonly sections = new CorePagedListManager(
    CoreItemsSourcesTracker.getOrCreateSource(CoreSettingsSectionsSource, []),
    CoreSettingsIndexPage,
  );

  /**
   * A required query throws when it is read before the view has been created, so its first use is
   * in ngAfterViewInit.
   */
  private readonly splitView = viewChild.required(CoreSplitViewComponent);

  async ngAfterViewInit(): Promise<void> {
    // Loading comes first, so that the manager has its items when it starts with the split view.
    await this.sections.load();
    await this.sections.start(this.splitView());
  }

  ngOnDestroy(): void {
    this.sections.destroy();
  }
}
