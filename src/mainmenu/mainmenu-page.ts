import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreEvents } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSkeletonComponent } from '@/ui/loading/skeleton';
import { CoreEntryBadgeComponent } from './entry-badge';
import { CoreMainMenu, type CoreMainMenuEntries, CoreMainMenuProvider } from './main-menu';
import { CoreNetworkStripComponent } from './network-strip';
import { CoreMainMenuRoleTab } from './role-tab';
import { CoreMainMenuUserButtonComponent } from './user-menu/user-button';

const PATH = '/main';

/** The tabs in which everything is that needs an account. */
@Component({
  selector: 'page-core-mainmenu',
  templateUrl: './mainmenu-page.html',
  styleUrl: './mainmenu-page.scss',
  imports: [
    CoreEntryBadgeComponent,
    CoreMainMenuUserButtonComponent,
    CoreNetworkStripComponent,
    CoreSkeletonComponent,
    IonIcon,
    IonRouterOutlet,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: {
    '[class]': '"placement-" + tabsPlacement',
    '[class.tabshidden]': 'tabsPlacement === "bottom" && !isMainScreen',
  },
})
export class CoreMainMenuPage {
  readonly morePageName = CoreMainMenuProvider.MORE_PAGE_NAME;
  readonly tabAction = new CoreMainMenuRoleTab(this);

  tabs: CoreMainMenuEntries['tabs'] = [];
  /** Whether the entries of the site are known. */
  loaded = false;
  /** Whether the page shown is the first one of its tab. Others get the room of the bottom tabs. */
  isMainScreen = true;

  protected isPageShown = false;
  private others: CoreMainMenuEntries['others'] = [];

  constructor() {
    CoreMainMenu.getEntries()
      .pipe(takeUntilDestroyed())
      .subscribe(({ tabs, others }) => {
        this.tabs = tabs;
        this.others = others;
        this.loaded = true;
        this.openFirstTab();
      });
    CoreNavigator.pageChanges.pipe(takeUntilDestroyed()).subscribe(() => {
      this.isMainScreen = !CoreNavigator.canGoBack();
      this.openFirstTab();
    });
  }

  get tabsPlacement(): 'bottom' | 'side' {
    return CoreMainMenu.tabsPlacement;
  }

  /** The tab shown. One that has lost its button, in a smaller window, is behind "more". */
  get selectedTab(): string | undefined {
    const current = CoreNavigator.getCurrentMainMenuTab();

    return !current || this.tabs.some(({ page }) => page === current) ? current : this.morePageName;
  }

  /** Whether something waits behind "more". */
  get moreBadge(): boolean {
    return this.others.some(({ showBadge, badge }) => showBadge && !!badge);
  }

  select(page: string): void {
    const pageParams = this.tabs.find((tab) => tab.page === page)?.pageParams;
    void CoreNavigator.selectMainMenuTab(page, pageParams);
  }

  protected showPage(): void {
    if (!this.isPageShown) {
      this.isPageShown = true;
      CoreEvents.trigger(CoreEvents.MAIN_HOME_LOADED);
    }
  }

  /** The address of the main menu alone leads to its first tab. */
  private openFirstTab(): void {
    if (this.loaded && CoreNavigator.getCurrentPath() === PATH) {
      const { page, pageParams } = this.tabs[0] ?? { page: this.morePageName };
      void CoreNavigator.openInnerPage(`${PATH}/${page}`, { params: pageParams, insteadOf: PATH });
    }
  }
}
