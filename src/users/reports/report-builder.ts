import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import type { CoreReportBuilderReport, CoreReportBuilderSummary } from './report-builder.contract';

const PATIENCE = 1000;
const LIST_KEY = 'CoreReportBuilder:reports';
const REPORT_KEY = 'CoreReportBuilder:report';

/** The reports that a site has made for people. Pages count from 0. */
@Injectable({ providedIn: 'root' })
export class CoreReportBuilderService {
  static readonly REPORTS_LIST_LIMIT = 20;
  static readonly REPORT_ROWS_LIMIT = 20;

  /** Nothing past the last page. */
  async getReports(
    page = 0,
    perPage = CoreReportBuilderService.REPORTS_LIST_LIMIT,
    { siteId, readingStrategy }: CoreSitesCommonWSOptions = {},
  ): Promise<CoreReportBuilderSummary[]> {
    const site = await CoreSites.getSite(siteId);
    const { reports } = await site.read(
      'core_reportbuilder_list_reports',
      { page, perpage: perPage },
      { cacheKey: LIST_KEY, ...CoreSites.getReadingStrategyPreSets(readingStrategy) },
    );

    return reports;
  }

  /** Whether the person has any, as far as that can be known soon: their menu waits for the answer. */
  async hasReports(): Promise<boolean> {
    return (await CoreUtils.timeoutPromise(this.getReports(), PATIENCE)).length > 0;
  }

  async loadReport(
    reportId: number,
    page = 0,
    perPage = CoreReportBuilderService.REPORT_ROWS_LIMIT,
    { siteId, readingStrategy }: CoreSitesCommonWSOptions = {},
  ): Promise<CoreReportBuilderReport> {
    const site = await CoreSites.getSite(siteId);

    return site.read(
      'core_reportbuilder_get_report',
      { reportid: reportId, page, perpage: perPage },
      { cacheKey: REPORT_KEY, ...CoreSites.getReadingStrategyPreSets(readingStrategy) },
    );
  }

  /** Tells the site that somebody looks at it. */
  async viewReport(reportId: number, siteId?: string): Promise<void> {
    const params = { reportid: reportId };
    await CoreCourseLogHelper.log('core_reportbuilder_view_report', params, { siteId });
  }

  async invalidateReportsList(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(LIST_KEY);
  }

  /** Of all reports. */
  async invalidateReport(siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(REPORT_KEY);
  }

  /** Whether a cell is a text, which may hold markup. */
  isString(value: unknown): value is string {
    return typeof value === 'string';
  }
}

export const CoreReportBuilder = makeSingleton(CoreReportBuilderService);
