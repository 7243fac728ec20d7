import type { SiteDone, SiteFile, SiteFunction } from '../../services/sites/protocol.contract';

/** Texts with files, to try out how unsent work is kept. Only demo sites have them. */
export interface TryoutWork {
  id: number;
  text: string;
  files: SiteFile[];
}

declare global {
  interface SiteFunctions {
    local_tryout_get_works: SiteFunction<Record<never, never>, { works: TryoutWork[] }>;
    /** 0 stands for no files. */
    local_tryout_add_work: SiteFunction<{ text: string; draftid: number }, { id: number }>;
    local_tryout_update_work: SiteFunction<{ id: number; text: string; draftid: number }, SiteDone>;
  }
}
