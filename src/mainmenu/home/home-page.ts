import { ChangeDetectionStrategy, Component } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { inUiZone } from '@/platform/ui-zone';
import {
  CoreMainMenuDisplayData,
  CoreMainMenuHomeDelegate,
} from '@/services/delegates/main-menu-delegate';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { isWithin, plainPath } from '@/services/navigation/paths';
import { CoreSites } from '@/services/sites/sites';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreTabsOutletComponent, CoreTabsOutletTab } from '@/ui/tabs-outlet/tabs-outlet';
import { CoreMainMenuUserButtonComponent } from '../user-menu/user-button';
import { CoreMainMenuHomeHandlerService } from './home-handler';

export const HOME_PATH = `/main/${CoreMainMenuHomeHandlerService.PAGE_NAME}`;

/** What people see first: tabs that features add, such as the dashboard. */
@Component({
  selector: 'page-core-mainmenu-home',
  templateUrl: './home-page.html',
  styles: '.tabs { position: relative; flex: 1; --tabs-width: 76rem }',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreMainMenuUserButtonComponent,
    CoreTabsOutletComponent,
    IonButtons,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreMainMenuHomePage {
  siteName = '';
  tabs: CoreTabsOutletTab[] = [];
  loaded = false;

  constructor() {
    listen(CoreEvents.SITE_UPDATED, () => this.loadSiteName(), CoreSites.getCurrentSiteId());
    void this.loadSiteName();
    CoreMainMenuHomeDelegate.getHandlersObservable()
      .pipe(inUiZone, takeUntilDestroyed())
      .subscribe((handlers) => this.initHandlers(handlers));
  }

  protected tabSelected(): void {
    CoreSites.loginNavigationFinished();
  }

  /** Tabs that were there keep their records, so that nothing moves when the site is updated. */
  private initHandlers(handlers: CoreMainMenuDisplayData[]): void {
    this.tabs = handlers.map(
      (handler) => this.tabs.find(({ title }) => title === handler.title) ?? toTab(handler),
    );
    this.loaded = true;
    this.leaveLostTab();
  }

  /** The address may lead to a tab that the site has switched off. */
  private leaveLostTab(): void {
    const path = CoreNavigator.getCurrentPath();
    // Courses and the like open on top of it, with the same start in their address, and it slides away slowly.
    const isHere = !!CoreNavigator.getCurrentRoute({ pageComponent: CoreMainMenuHomePage });
    const isLost =
      path !== HOME_PATH && !this.tabs.some(({ page }) => isWithin(plainPath(path), page));
    if (isHere && isLost && this.tabs.length) {
      const [{ page, pageParams }] = this.tabs;
      void CoreNavigator.openInnerPage(page, { params: pageParams, insteadOf: path });
    }
  }

  private async loadSiteName(): Promise<void> {
    this.siteName = await CoreSites.getRequiredCurrentSite().getSiteName();
  }
}

function toTab(handler: CoreMainMenuDisplayData): CoreTabsOutletTab {
  const { page, pageParams, title, icon, badge } = handler;

  return { page: `${HOME_PATH}/${page}`, pageParams, title, class: handler.class, icon, badge };
}
