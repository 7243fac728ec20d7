import { AfterViewInit, ChangeDetectionStrategy, Component, viewChild } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { CoreModals } from '@/services/dialogs/modals';
import { listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreSearchSiteSearchComponent } from '../components/site-search';
import { CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED } from '../global-search';
import { CoreSearchResultsSource } from '../results-source';

/** Searches the whole site, or one course. */
@Component({
  selector: 'page-core-search-global-search',
  templateUrl: './global-search-page.html',
  styles: `
    ion-badge {
      position: absolute;
      inset-block-start: -4px;
      inset-inline-end: -4px;
      pointer-events: none;
    }
  `,
  imports: [
    CoreBackButton,
    CoreFabComponent,
    CoreMainMenuUserButtonComponent,
    CoreSearchSiteSearchComponent,
    IonBadge,
    IonButtons,
    IonContent,
    IonFabButton,
    IonHeader,
    IonIcon,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSearchGlobalSearchPage implements AfterViewInit {
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId');
  /** What the page was opened to search for. */
  readonly givenQuery = CoreNavigator.getRouteParam('query') ?? '';
  readonly resultsSource = new CoreSearchResultsSource('', {});

  private readonly siteSearch = viewChild.required(CoreSearchSiteSearchComponent);
  private isChoosingFilters = false;

  constructor() {
    if (this.courseId) {
      this.resultsSource.setFilters({ courseIds: [this.courseId] });
    }
    listen(
      CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED,
      (filters) => {
        // Other searches may lie open in other tabs of the main menu.
        if (this.isChoosingFilters) {
          this.resultsSource.setFilters(filters);
        }
      },
      CoreSites.getCurrentSiteId(),
    );
  }

  ngAfterViewInit(): void {
    CoreSites.loginNavigationFinished();
  }

  /** They go on to narrow what is searched for next, so people have to see that there are some. */
  protected get chosenFilters(): number {
    const { searchAreaCategoryIds = [], courseIds = [] } = this.resultsSource.getFilters();

    return searchAreaCategoryIds.length + (this.courseId ? 0 : courseIds.length);
  }

  async openFilters(): Promise<void> {
    const { CoreSearchGlobalSearchFiltersComponent } = await import('../components/search-filters');
    this.isChoosingFilters = true;
    try {
      await CoreModals.openSideModal({
        component: CoreSearchGlobalSearchFiltersComponent,
        componentProps: {
          hideCourses: !!this.courseId,
          filters: { ...this.resultsSource.getFilters() },
        },
      });
    } finally {
      this.isChoosingFilters = false;
    }
    if (!this.resultsSource.hasEmptyQuery() && this.resultsSource.isDirty()) {
      await this.siteSearch().reload();
    }
  }
}
