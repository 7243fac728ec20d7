import { ChangeDetectionStrategy, Component, computed, input, output, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { fromEvent, map, startWith } from 'rxjs';

import { CoreScreen, CoreScreenLayout } from '@/platform/screen';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { notReachedError } from '@/services/sites/failures';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreEmptyBoxComponent } from '@/ui/empty-box/empty-box';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreInfiniteLoadingComponent } from '@/ui/loading/infinite-loading';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreReportBuilder } from './report-builder';
import type { CoreReportBuilderDetails, CoreReportBuilderRow } from './report-builder.contract';
import { CoreReportBuilderReportColumnComponent } from './report-column';
import { CoreReportBuilderRowsSource } from './rows-source';
import { cardOrder } from './card-order';

/** The least width of a column of a table. */
const COLUMN_WIDTH = 200;
/** In wider windows, people move a table that is wider still. */
const WIDE_WINDOW = 1024;

interface ShownReport {
  details: CoreReportBuilderDetails;
  headers: string[];
  rows: CoreReportBuilderRow[];
}

/** A report: as cards that open on phones, as a table where there is room. */
@Component({
  selector: 'core-report-builder-report-detail',
  templateUrl: './report-detail.html',
  styleUrl: './report-detail.scss',
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextComponent,
    CoreInfiniteLoadingComponent,
    CoreLoadErrorComponent,
    CorePageContentComponent,
    CoreReportBuilderReportColumnComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreReportBuilderReportDetailComponent {
  readonly reportId = input.required<string>();
  /** Whether it stands among other things. Then it shows its first page only. */
  readonly isBlock = input(true);
  readonly perPage = input<number>();
  readonly layout = input<'adaptative' | 'card' | 'table'>('adaptative');
  readonly reportLoaded = output<CoreReportBuilderDetails>();

  readonly report = pageContent<ShownReport>({
    read: (options, isRefresh) => this.readReport(options, isRefresh),
    expire: (siteId) => CoreReportBuilder.invalidateReport(siteId),
    seen: (report, siteId) => this.logView(report.details, siteId),
  });
  protected readonly canLoadMore = signal(false);
  protected readonly hasFailed = signal(false);
  /** Rows whose cells all show, by their place. */
  protected readonly expanded = signal<ReadonlySet<number>>(new Set());
  protected readonly isString = CoreReportBuilder.isString;
  protected readonly cardOrder = cardOrder;

  private readonly screen = toSignal(CoreScreen.layoutObservable, {
    initialValue: CoreScreen.layout,
  });
  private readonly windowWidth = toSignal(
    fromEvent(window, 'resize').pipe(
      startWith(undefined),
      map(() => window.innerWidth),
    ),
    { requireSync: true },
  );
  /** Whether a table would run past the edge of a small window. */
  private readonly isCrowded = computed(() => {
    const tableWidth = (this.report.value()?.headers.length ?? 0) * COLUMN_WIDTH;

    return this.windowWidth() < Math.min(tableWidth, WIDE_WINDOW);
  });
  protected readonly showsCards = computed(
    () =>
      this.layout() === 'card' ||
      (this.layout() === 'adaptative' &&
        (this.screen() === CoreScreenLayout.MOBILE || this.isCrowded())),
  );

  private readonly source = computed(
    () => new CoreReportBuilderRowsSource(Number(this.reportId()), this.perPage()),
  );

  async loadMore(done: () => void): Promise<void> {
    this.hasFailed.set(!(await CoreUtils.promiseWorks(this.source().load())));
    this.report.change((report) => ({ ...report, rows: this.source().getItems()! }));
    this.canLoadMore.set(!this.source().isCompleted());
    done();
  }

  protected toggleRow(index: number): void {
    const others = [...this.expanded()].filter((other) => other !== index);
    this.expanded.set(new Set(this.expanded().has(index) ? others : [...others, index]));
  }

  protected async openInBrowser(): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    await site.openInBrowser(`${site.getURL()}/reportbuilder/view.php?id=${this.reportId()}`, {
      showBrowserWarning: false,
    });
  }

  private async readReport(
    { readingStrategy }: CorePageReadOptions,
    isRefresh: boolean,
  ): Promise<ShownReport> {
    if (!Number(this.reportId())) {
      throw new CoreError(Translate.instant('core.reportbuilder.notfound'));
    }
    const source = this.source();
    source.readingStrategy = readingStrategy;
    await source.reload();
    if (source.problem) {
      throw notReachedError();
    }
    const { details, data } = source.about!;

    if (isRefresh) {
      this.expanded.set(new Set());
    }
    this.hasFailed.set(false);
    this.canLoadMore.set(!source.isCompleted());
    this.reportLoaded.emit(details);

    return { details, headers: data.headers, rows: source.getItems()! };
  }

  private async logView({ name }: CoreReportBuilderDetails, siteId: string): Promise<void> {
    const id = this.reportId();
    await CoreUtils.ignoreErrors(CoreReportBuilder.viewReport(Number(id), siteId));
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_reportbuilder_view_report',
      name,
      data: { id, category: 'reportbuilder' },
      url: `/reportbuilder/view.php?id=${id}`,
    });
  }
}
