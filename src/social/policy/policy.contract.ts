import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** What somebody has answered to a version of a policy, or somebody else for them. */
export interface CorePolicySitePolicyAcceptance {
  /** 1 when accepted, 0 when declined. */
  status: number;
  lang: string;
  timemodified: number;
  usermodified: number;
  /** As markup. */
  note?: string;
  modfullname?: string;
}

/** A version of one of the site's policies. */
export interface CorePolicySitePolicy {
  /** All versions of a policy share it. */
  policyid: number;
  versionid: number;
  name: string;
  revision: string;
  /** As markup, as the whole text. */
  summary: string;
  content: string;
  /** Whether people may decline. */
  optional: boolean;
  /** 0 when people agree on a form that several share, 1 when on a page of its own. */
  agreementstyle: number;
  /** 1 for the version that counts, 2 for former ones. */
  status: number;
  acceptance?: CorePolicySitePolicyAcceptance;
  canaccept: boolean;
  canrevoke: boolean;
}

declare global {
  interface SiteFunctions {
    /** All versions that concern the caller, with their answers. */
    tool_policy_get_user_acceptances: SiteFunction<
      Record<never, never>,
      { policies: CorePolicySitePolicy[] }
    >;
    tool_policy_set_acceptances_status: SiteFunction<
      { policies: { versionid: number; status: number }[] },
      SiteDone
    >;
    /** For sites that have one policy, at an address. */
    core_user_agree_site_policy: SiteFunction<Record<never, never>, SiteDone>;
  }
}
