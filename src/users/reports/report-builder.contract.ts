import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** A report that the person may read. Its name may hold markup. */
export interface CoreReportBuilderSummary {
  id: number;
  name: string;
  /** What it tells about, such as "Users". */
  sourcename: string;
  /** Seconds. */
  timemodified: number;
}

export interface CoreReportBuilderDetails extends CoreReportBuilderSummary {
  /** The class behind it, as in "core_user\reportbuilder\datasource\users". */
  source: string;
  contextid: number;
  /** Who has changed it last. */
  modifiedby?: string;
  settingsdata: {
    /** How many cells of a row show before it is opened. */
    cardviewVisibleColumns: number;
    /** Whether the first cell has its header above it. */
    cardviewShowFirstTitle: boolean;
  };
}

/** Texts are markup. */
export type CoreReportBuilderCell = string | number | boolean | null;

export interface CoreReportBuilderRow {
  columns: CoreReportBuilderCell[];
}

/** A page of a report. */
export interface CoreReportBuilderReport {
  details: CoreReportBuilderDetails;
  data: {
    headers: string[];
    rows: CoreReportBuilderRow[];
    /** Of all pages. */
    totalrowcount: number;
  };
}

declare global {
  interface SiteFunctions {
    /** Pages count from 0. Past the last one there are no reports. */
    core_reportbuilder_list_reports: SiteFunction<
      { page: number; perpage: number },
      { reports: CoreReportBuilderSummary[] }
    >;
    core_reportbuilder_get_report: SiteFunction<
      { reportid: number; page: number; perpage: number },
      CoreReportBuilderReport
    >;
    core_reportbuilder_view_report: SiteFunction<{ reportid: number }, SiteDone>;
  }
}
