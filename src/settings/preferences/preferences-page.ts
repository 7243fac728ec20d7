/*
 * Shows the preferences of the current site and runs its synchronisation. The source behind the
 * list manager supplies two views of the same data: items holds the entries with a page, for the
 * split view, and handlers holds switches too, for display. After the first load the page opens
 * the entry named in the route, or else lets the manager start as usual. Updates of the site or
 * its plug-ins mark the source dirty and load it again. Synchronising is left to shared helpers,
 * which are keyed by the site.
 */
import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonToggle } from '@ionic/angular/ion-toggle';
import type { IonToggleCustomEvent, ToggleChangeEventDetail } from '@ionic/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import type {
  CoreSettingsDisplayData,
  CoreSettingsToggleData,
} from '@/services/delegates/settings-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CorePagedListManager } from '@/services/lists/paged-list-manager';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreButtonWithSpinnerComponent } from '@/ui/form-controls/button-with-spinner';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import { CoreSettingsHelper } from '../settings-helper';
import { findSyncObstacle, synchronizeAndTell } from '../synchronize';
import { CoreSettingsHandlersSource } from './handlers-source';

/** What people can set for their account on the current site. */
@Component({
  selector: 'page-core-site-preferences',
  templateUrl: './preferences-page.html',
  styleUrl: './preferences-page.scss',
  imports: [
    CoreButtonWithSpinnerComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreSplitViewComponent,
    IonButton,
    IonContent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonRefresher,
    IonRefresherContent,
    IonToggle,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSitePreferencesPage implements AfterViewInit, OnDestroy {
  /**
   * The manager gets a source from the tracker, which may return an existing one, so refreshData
   * marks it dirty instead of replacing it.
   */
  readonly handlers = new CorePagedListManager(
    CoreItemsSourcesTracker.getOrCreateSource(CoreSettingsHandlersSource, []),
    CoreSitePreferencesPage,
  );
  readonly syncIcon = CoreConstants.ICON_SYNC;

  /**
   * Fixed when the page is created, so events, synchronisation and its status all refer to the
   * same site for as long as the page lives.
   */
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly splitView = viewChild.required(CoreSplitViewComponent);
  /**
   * True until the stored setting has been read, which is also the fallback for a setting never
   * stored. Until then findSyncObstacle works with this value.
   */
  private savesData = true;
  /**
   * Read through a callback in synchronize, so that work still running can find out that the page
   * has gone.
   */
  private isDestroyed = false;

  /**
   * Loads the list again when this site changes or its plug-ins arrive, as both can change which
   * preferences there are.
   */
  constructor() {
    listen(
      [CoreEvents.SITE_UPDATED, CoreEvents.SITE_PLUGINS_LOADED],
      () => this.refreshData(),
      this.siteId,
    );
  }

  /**
   * Read from the source, not from the manager's items, because those leave out the entries
   * without a page.
   */
  get handlerItems(): CoreSettingsDisplayData[] {
    return this.handlers.getSource().handlers;
  }

  /** The key of what keeps people from synchronising now. */
  get obstacle(): string | undefined {
    return findSyncObstacle(this.savesData);
  }

  async ngAfterViewInit(): Promise<void> {
    this.savesData = !!(await CoreConfig.get(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, true));
    const page = CoreNavigator.getRouteParam('page');
    // A failed load is ignored so that the split view is still set up below. With no items,
    // nothing matches the route and the manager starts normally.
    await CoreUtils.ignoreErrors(this.fetchData());

    const wanted = this.handlers.items.find((item) => item.page === page);
    if (wanted) {
      // The start method isn't called on this path, so the outlet has to be connected here before
      // the wanted entry is selected.
      this.handlers.watchSplitViewOutlet(this.splitView());
      await this.handlers.select(wanted);
    } else {
      await this.handlers.start(this.splitView());
    }
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.handlers.destroy();
  }

  async fetchData(): Promise<void> {
    await this.handlers.load();
  }

  async refreshData(refresher?: HTMLIonRefresherElement): Promise<void> {
    // Marked dirty first, so that the load that follows doesn't settle for what the source already
    // has.
    this.handlers.getSource().setDirty(true);
    await CoreUtils.ignoreErrors(this.fetchData());
    // Reached also after a failed load, since the error is ignored, so the refresher doesn't keep
    // spinning. Calls from events pass no refresher.
    await refresher?.complete();
  }

  async toggle(
    handler: CoreSettingsToggleData,
    event: IonToggleCustomEvent<ToggleChangeEventDetail>,
  ): Promise<void> {
    event.stopPropagation();
    const { checked } = event.detail;
    // Set before the handler has finished, so that the data agrees with the switch, which has
    // already moved.
    handler.toggleChecked = checked;
    try {
      await handler.toggle(checked);
    } catch (error) {
      // Puts the data and the element back together. If switching on fails, checked is true and
      // both become false.
      handler.toggleChecked = event.target.checked = !checked;
      await CoreDomUtils.showErrorModal(error);
    }
  }

  async synchronize(): Promise<void> {
    await synchronizeAndTell(this.siteId, () => this.isDestroyed);
  }

  /**
   * Asks the helper for a running promise, so a synchronisation of this site that was started
   * elsewhere counts too.
   */
  isSynchronizing(): boolean {
    return !!CoreSettingsHelper.getSiteSyncPromise(this.siteId);
  }
}
