import type { SiteDone, SiteFunction } from '../sites/protocol.contract';

/** Draft areas hold the files that somebody has uploaded until a function takes them, by the area's id. */
declare global {
  interface SiteFunctions {
    core_files_get_unused_draft_itemid: SiteFunction<Record<never, never>, { itemid: number }>;
    core_files_delete_draft_files: SiteFunction<
      { draftitemid: number; files: { filepath: string; filename: string }[] },
      SiteDone
    >;
  }
}
