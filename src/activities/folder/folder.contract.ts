import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

declare global {
  interface SiteFunctions {
    /** By the folder's own id. */
    mod_folder_view_folder: SiteFunction<{ folderid: number }, SiteDone>;
  }
}
