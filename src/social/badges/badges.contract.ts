import type { SiteFunction } from '../../services/sites/protocol.contract';

/** What a badge shows that somebody has learnt, as others describe it. */
export interface AddonBadgesAlignment {
  targetName: string;
  targetUrl: string;
}

/** A badge that somebody has earned. Texts are plain, times in seconds. */
export interface AddonBadgesIssuedBadge {
  uniquehash: string;
  name: string;
  badgeurl?: string;
  dateissued: number;
  /** Absent or 0 when it holds for good. */
  dateexpire?: number;
  /** Sites before 4.5 don't tell it. */
  recipientfullname?: string;
  issuername?: string;
  issuercontact?: string;
  version?: string;
  language?: string;
  description?: string;
  imageauthorname?: string;
  imageauthoremail?: string;
  imageauthorurl?: string;
  imagecaption?: string;
  /** Absent or 0 when it belongs to the whole site. */
  courseid?: number;
  /** May be markup. */
  coursefullname?: string;
  endorsement?: {
    issuername: string;
    issueremail?: string;
    issuerurl?: string;
    dateissued: number;
    claimid?: string;
    claimcomment?: string;
  };
  relatedbadges?: { name: string }[];
  alignment?: AddonBadgesAlignment[];
}

/** A badge as the site offers it to everybody. */
export interface AddonBadgesBadgeClass {
  name: string;
  image?: string;
  /** Markup. */
  issuer?: string;
  courseid?: number;
  /** Markup. */
  coursefullname?: string;
  description?: string;
  alignment?: AddonBadgesAlignment[];
}

declare global {
  interface SiteFunctions {
    /** Those of all courses for course 0. The newest come first. */
    core_badges_get_user_badges: SiteFunction<
      { courseid: number; userid: number },
      { badges: AddonBadgesIssuedBadge[] }
    >;
    core_badges_get_user_badge_by_hash: SiteFunction<
      { hash: string },
      { badges: AddonBadgesIssuedBadge[] }
    >;
    core_badges_get_badge: SiteFunction<{ id: number }, { badge: AddonBadgesBadgeClass }>;
  }
}
