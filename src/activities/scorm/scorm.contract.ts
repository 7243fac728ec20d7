import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** A part of a package, or a heading above parts. */
export interface AddonModScormSco {
  id: number;
  /** The organisation that it stands in, and the heading above it, if any. */
  organization: string;
  parent?: string;
  /** How other parts name it in their `prerequisites`. */
  identifier: string;
  /** May hold markup. */
  title: string;
  /** An "asset" is a page that tells nothing of what people do in it. */
  scormtype: 'sco' | 'asset';
  isvisible: boolean;
  /** The address of its page, below the package's folder; absent for headings. */
  launch?: string;
  /** What must be done first: "S1 & (S2 | S3)". */
  prerequisites?: string;
}

export interface AddonModScormOrganization {
  identifier: string;
  title: string;
}

/** One way through a package. */
export interface AddonModScormSiteAttempt {
  /** Counts the person's attempts, from 1. */
  num: number;
  /** Given by the device on which it was begun. */
  key: string;
  /** In seconds. */
  begun: number;
  /** As the package's rules count it; absent while there is nothing to grade. */
  grade?: number;
}

export interface AddonModScormSiteRecord {
  /** The package's own id, not that of its module. */
  id: number;
  cmid: number;
  name: string;
  /** The standard that it keeps to: "SCORM_1.2". */
  version: string;
  /** Why nobody can play it now. */
  warningMessage?: string;
  /** The zip. Its address changes with its content. */
  packageurl: string;
  packagesize: number;

  /** Whether it wants a window of its own, and how large, in pixels. */
  popup: boolean;
  width: number;
  height: number;
  /** The part that new attempts begin with. */
  launch: number;
  /** Whether one part follows the other by itself. */
  auto: boolean;
  /** Whether values are saved by themselves. */
  autocommit: boolean;
  /** Whether texts keep to the lengths of the standard. */
  scormStandard: boolean;
  /** Whether people get straight to the content. */
  skipview: boolean;
  displaycoursestructure: boolean;
  displayattemptstatus: boolean;
  /** Whether the list of contents shows beside the content. */
  displaytoc: boolean;
  hidebrowse: boolean;
  /** Whether nothing can be opened after the last attempt. */
  lastattemptlock: boolean;
  /** Whether people begin anew once they are through. */
  forcenewattempt: boolean;

  /** How many attempts people have; 0 for any number. */
  maxattempt: number;
  grademethod: 'highest' | 'average' | 'first' | 'last';
  maxgrade: number;
  finalgrade?: number;
  /** Whether what the person does here is kept, and whether they see their scores. */
  cansavetrack: boolean;
  canviewscores: boolean;

  organizations: AddonModScormOrganization[];
  scoes: AddonModScormSco[];
  attempts: AddonModScormSiteAttempt[];
}

export interface AddonModScormSiteUserData {
  scoid: number;
  /** What was stored in the attempt. */
  userdata: Record<string, string>;
  /** What the part's elements hold when it begins. */
  defaultdata: Record<string, string>;
}

export interface AddonModScormSiteTrack {
  scoid: number;
  /** "cmi.core.score.raw", "cmi.objectives_0.id". */
  element: string;
  value: string;
  /** How long ago it was set, in milliseconds. The newest value counts, wherever it comes from. */
  age: number;
}

declare global {
  interface SiteFunctions {
    mod_scorm_get_scorm: SiteFunction<{ cmid: number }, AddonModScormSiteRecord>;
    /** Of an attempt; without a key, or for one that isn't there yet, as a new one begins. */
    mod_scorm_get_scorm_user_data: SiteFunction<
      { scormid: number; attemptkey?: string },
      { data: AddonModScormSiteUserData[] }
    >;
    /** Begins the attempt when the site doesn't know its key yet. */
    mod_scorm_save_tracks: SiteFunction<
      { scormid: number; attemptkey: string; tracks: AddonModScormSiteTrack[] },
      { num: number }
    >;
    mod_scorm_view_scorm: SiteFunction<{ scormid: number }, SiteDone>;
    /** Notes that somebody has opened a part. */
    mod_scorm_view_sco: SiteFunction<{ scormid: number; scoid: number }, SiteDone>;
  }
}
