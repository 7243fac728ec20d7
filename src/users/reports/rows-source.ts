import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreReportBuilder, CoreReportBuilderService } from './report-builder';
import type { CoreReportBuilderReport, CoreReportBuilderRow } from './report-builder.contract';

/** The rows of a report, with what the report is and its headers. */
export class CoreReportBuilderRowsSource extends CoreSiteItemsSource<
  CoreReportBuilderRow,
  object,
  CoreReportBuilderReport
> {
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
  ): Promise<CoreItemsPage<CoreReportBuilderRow, CoreReportBuilderReport>> {
    const { reportId, perPage } = this;
    const report = await CoreReportBuilder.loadReport(reportId, page, perPage, options);
    const { rows, totalrowcount } = report.data;

    return {
      items: rows,
      hasMoreItems: rows.length > 0 && page * perPage + rows.length < totalrowcount,
      about: report,
    };
  }
}
