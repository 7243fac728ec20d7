import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreReportBuilder } from './report-builder';
import type { CoreReportBuilderSummary } from './report-builder.contract';

/** The reports that the person may read. Those that were changed last come first. */
export class CoreReportBuilderReportsSource extends CoreSiteItemsSource<CoreReportBuilderSummary> {
  getItemPath({ id }: CoreReportBuilderSummary): string {
    return String(id);
  }

  override async invalidateCache(): Promise<void> {
    await CoreReportBuilder.invalidateReportsList(this.siteId);
  }

  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<CoreReportBuilderSummary>> {
    const items = await CoreReportBuilder.getReports(page, undefined, options);

    return { items, hasMoreItems: items.length > 0 };
  }

  protected override setItems(items: CoreReportBuilderSummary[], hasMoreItems: boolean): void {
    const newestFirst = items.toSorted((a, b) => b.timemodified - a.timemodified);
    super.setItems(newestFirst, hasMoreItems);
  }
}
