import type { SiteFile, SiteFunction, SiteWarning } from '../../services/sites/protocol.contract';

export interface AddonModLabelRecord {
  /** The label's own id, not that of its module. */
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  /** The text that the course shows. */
  intro: string;
  introfiles?: SiteFile[];
}

declare global {
  interface SiteFunctions {
    mod_label_get_labels_by_courses: SiteFunction<
      { courseids: number[] },
      { labels: AddonModLabelRecord[]; warnings?: SiteWarning[] }
    >;
  }
}
