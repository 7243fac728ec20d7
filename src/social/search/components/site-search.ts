import { ChangeDetectionStrategy, Component, input, OnInit } from '@angular/core';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreReadFailure } from '@/services/dialogs/read-failure';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { onByDefault } from '@/ui/flag-input';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { visitLink } from '@/ui/link/visit-link';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreSearchGlobalSearch } from '../global-search';
import type { CoreSearchResultsSource } from '../results-source';
import type { CoreSearchGlobalSearchResult } from '../search.contract';
import { CoreSearchGlobalSearchResultComponent } from './search-result';

/** A field to search the site with, and what it finds. The filters of the source say where it looks. */
@Component({
  selector: 'core-search-site-search',
  templateUrl: './site-search.html',
  styles: `
    :host {
      display: block;
    }
    core-search-box {
      display: block;
      padding: var(--space-4);
    }
    core-notice {
      margin: var(--space-4);
    }
  `,
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CoreNoticeComponent,
    CoreSearchBoxComponent,
    CoreSearchGlobalSearchResultComponent,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSearchSiteSearchComponent implements OnInit {
  readonly source = input.required<CoreSearchResultsSource>();
  /** Under which former searches are kept. */
  readonly searchArea = input.required<string>();
  /** What to search for at once. */
  readonly initialSearch = input('');
  /** False where all results are from one course. */
  readonly showCourse = input(true, { transform: onByDefault });
  /** Searches wait for it, where the filters aren't known from the beginning. */
  readonly ready = input<Promise<unknown>>();

  protected readonly searchBanner = readBanner();
  protected loadMoreError?: string;
  protected readonly failure = new CoreReadFailure('core.search.errorsearching');

  ngOnInit(): void {
    if (this.initialSearch()) {
      void this.search(this.initialSearch());
    }
  }

  async search(query: string): Promise<void> {
    const source = this.source();
    source.setQuery(query);
    this.loadMoreError = undefined;
    if (source.hasEmptyQuery()) {
      return;
    }

    if (await this.reload()) {
      // People go on at once, however slow the site is.
      void this.logView(query);
    }
  }

  /** Searches again, after a change of the filters. Answers whether that went well. */
  async reload(): Promise<boolean> {
    this.failure.clear();
    const loading = await CoreLoadings.show('core.searching', true);
    try {
      // Whoever gives up while the filters are on their way gets no results later.
      await loading.cancelable(async () => this.ready());
      await loading.cancelable(() => this.source().reload());

      return true;
    } catch (error) {
      // What was found before doesn't belong to this search.
      this.source().reset();
      if (!CoreDomUtils.isCanceledError(error)) {
        this.failure.tell(error);
      }

      return false;
    } finally {
      await loading.dismiss();
    }
  }

  protected clearSearch(): void {
    this.loadMoreError = undefined;
    this.failure.clear();
    this.source().setQuery('');
    this.source().reset();
  }

  protected async loadMoreResults(done: () => void): Promise<void> {
    this.loadMoreError = undefined;
    try {
      await this.source().load();
    } catch (error) {
      this.loadMoreError = CoreDomUtils.getErrorMessage(error) ?? Translate.instant('core.error');
    }
    done();
  }

  private async logView(query: string): Promise<void> {
    const filters = this.source().getFilters();
    await CoreUtils.ignoreErrors(CoreSearchGlobalSearch.logViewResults(query, filters));
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_search_view_results',
      name: Translate.instant('core.search.globalsearch'),
      data: { query, filters: JSON.stringify(filters) },
      url: CoreUrl.addParamsToUrl('/search/index.php', { q: query }),
    });
  }

  protected async visitResult({ url }: CoreSearchGlobalSearchResult): Promise<void> {
    await visitLink(url);
  }
}

function readBanner(): string {
  const { searchbanner = '', searchbannerenable } =
    CoreSites.getRequiredCurrentSite().getStoredConfig() ?? {};

  return CoreUtils.isTrueOrOne(searchbannerenable) ? searchbanner.trim() : '';
}
