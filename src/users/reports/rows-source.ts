import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreReportBuilder, CoreReportBuilderService } from './report-builder';
import type { CoreReportBuilderReport, CoreReportBuilderRow } from './report-builder.contract';

/** The rows of a report. */
export class CoreReportBuilderRowsSource extends CoreSiteItemsSource<CoreReportBuilderRow> {
  /** The page that was read last: what the report is, and its headers. */
  report?: CoreReportBuilderReport;

  constructor(
    private readonly reportId: number,
    private readonly perPage = CoreReportBuilderService.REPORT_ROWS_LIMIT,
  ) {
    super();
  }

  /** Rows have no screens. */
  getItemPath(): string {
    return '';
  }

  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<CoreReportBuilderRow>> {
    const { reportId, perPage } = this;
    this.report = await CoreReportBuilder.loadReport(reportId, page, perPage, options);
    const { rows, totalrowcount } = this.report.data;

    return {
      items: rows,
      hasMoreItems: rows.length > 0 && page * perPage + rows.length < totalrowcount,
    };
  }
}
