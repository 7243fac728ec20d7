import {
  AfterViewInit,
  ChangeDetectionStrategy,
  Component,
  inject,
  DestroyRef,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonFabButton } from '@ionic/angular/ion-fab-button';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreMainMenuUserButtonComponent } from '@/mainmenu/user-menu/user-button';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFabComponent } from '@/ui/fab/fab';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreSearchGlobalSearchResultComponent } from '../components/search-result';
import {
  CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED,
  CoreSearchGlobalSearch,
} from '../global-search';
import { CoreSearchResultsSource } from '../results-source';
import type { CoreSearchGlobalSearchResult } from '../search.contract';

/** Searches the whole site, or one course. */
@Component({
  selector: 'page-core-search-global-search',
  templateUrl: './global-search-page.html',
  styleUrl: './global-search-page.scss',
  imports: [
    CoreBackButton,
    CoreEmptyBoxComponent,
    CoreFabComponent,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreMainMenuUserButtonComponent,
    CoreNoticeComponent,
    CoreSearchBoxComponent,
    CoreSearchGlobalSearchResultComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonFabButton,
    IonHeader,
    IonIcon,
    IonList,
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
  readonly searchBanner = readBanner();
  readonly resultsSource = new CoreSearchResultsSource('', {});
  loadMoreError?: string;
  /** Whether the last search brought nothing because it failed. */
  hasFailed = false;

  private isChoosingFilters = false;

  constructor() {
    if (this.courseId) {
      this.resultsSource.setFilters({ courseIds: [this.courseId] });
    }
    const observer = CoreEvents.on(
      CORE_SEARCH_GLOBAL_SEARCH_FILTERS_UPDATED,
      (filters) => {
        // Other searches may lie open in other tabs of the main menu.
        if (this.isChoosingFilters) {
          this.resultsSource.setFilters(filters);
        }
      },
      CoreSites.getCurrentSiteId(),
    );
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  ngAfterViewInit(): void {
    CoreSites.loginNavigationFinished();
    if (this.givenQuery) {
      void this.search(this.givenQuery);
    }
  }

  async search(query: string): Promise<void> {
    const { resultsSource } = this;
    resultsSource.setQuery(query);
    this.loadMoreError = undefined;
    if (resultsSource.hasEmptyQuery()) {
      return;
    }

    await this.reload(async () => {
      const filters = resultsSource.getFilters();
      await CoreUtils.ignoreErrors(CoreSearchGlobalSearch.logViewResults(query, filters));
      void CoreAnalytics.logEvent({
        type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
        ws: 'core_search_view_results',
        name: Translate.instant('core.search.globalsearch'),
        data: { query, filters: JSON.stringify(filters) },
        url: CoreUrl.addParamsToUrl('/search/index.php', { q: query }),
      });
    });
  }

  clearSearch(): void {
    this.loadMoreError = undefined;
    this.hasFailed = false;
    this.resultsSource.setQuery('');
    this.resultsSource.reset();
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
      await this.reload();
    }
  }

  async loadMoreResults(done: () => void): Promise<void> {
    this.loadMoreError = undefined;
    try {
      await this.resultsSource.load();
    } catch (error) {
      this.loadMoreError = CoreDomUtils.getErrorMessage(error) ?? Translate.instant('core.error');
    }
    done();
  }

  protected async visitResult({ url }: CoreSearchGlobalSearchResult): Promise<void> {
    await CoreSites.visitLink(url);
  }

  protected async reload(afterwards?: () => Promise<void>): Promise<void> {
    this.hasFailed = false;
    const isDone = await CoreDomUtils.showOperationModals('core.searching', true, async () => {
      await this.resultsSource.reload();
      await afterwards?.();
      return true;
    });
    if (!isDone) {
      // What was found before doesn't belong to this search.
      this.resultsSource.reset();
      this.hasFailed = true;
    }
  }
}

function readBanner(): string {
  const { searchbanner = '', searchbannerenable } =
    CoreSites.getRequiredCurrentSite().getStoredConfig() ?? {};

  return CoreUtils.isTrueOrOne(searchbannerenable) ? searchbanner.trim() : '';
}
