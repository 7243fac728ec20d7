import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModResourceRecord {
  /** The resource's own id, not that of its module. */
  id: number;
  cmid: number;
  name: string;
  intro: string;
  /** One of the `RESOURCELIB_DISPLAY_...` values. */
  display?: number;
  /** `AddonModResourceOptions`, as PHP serialises them. */
  displayoptions?: string;
}

export interface AddonModResourceOptions {
  /** Whether the description shows. Yes when absent. */
  printintro?: boolean | number;
  /** What the course tells about the file, and that itself where the site has worked it out. */
  showsize?: boolean | number;
  showtype?: boolean | number;
  showdate?: boolean | number;
  filedetails?: AddonModResourceDetails;
}

export interface AddonModResourceDetails {
  /** In bytes. */
  size?: number;
  type?: string;
  extension?: string;
  mimetype?: string;
  /** In seconds. There is one of both. */
  modifieddate?: number;
  uploadeddate?: number;
}

declare global {
  interface SiteFunctions {
    mod_resource_get_resource: SiteFunction<{ cmid: number }, AddonModResourceRecord>;
    /** By the resource's own id. */
    mod_resource_view_resource: SiteFunction<{ resourceid: number }, SiteDone>;
  }
}
