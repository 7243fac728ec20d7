import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

// The states of a learning plan.
export const STATUS_DRAFT = 0;
export const STATUS_ACTIVE = 1;
export const STATUS_COMPLETE = 2;
export const STATUS_WAITING_FOR_REVIEW = 3;
export const STATUS_IN_REVIEW = 4;

// Whether somebody looks at what a person knows.
export const REVIEW_STATUS_IDLE = 0;
export const REVIEW_STATUS_WAITING_FOR_REVIEW = 1;
export const REVIEW_STATUS_IN_REVIEW = 2;

/** What somebody is to learn, and by when. Names, descriptions and competencies may hold markup. */
export interface AddonCompetencyPlan {
  id: number;
  name: string;
  userid: number;
  description?: string;
  status: number;
  /** Seconds; 0 when there is no hurry. */
  duedate: number;
  template?: { shortname: string };
}

export interface AddonCompetencyCompetency {
  id: number;
  shortname: string;
  idnumber: string;
  description?: string;
}

/** How well somebody does it. */
export interface AddonCompetencyRating {
  /** Whether that is enough. */
  proficiency?: boolean;
  gradename: string;
}

/** Where a competency stands in its framework. */
export interface AddonCompetencyPath {
  framework: { id: number; name: string };
  /** From the outermost to the nearest. */
  ancestors: { id: number; name: string }[];
  /** Whether these can be opened. */
  showlinks?: boolean;
  /** Where the site has its pages about competencies. */
  pluginbaseurl: string;
  pagecontextid: number;
}

export interface AddonCompetencyPlanCompetency {
  competency: AddonCompetencyCompetency;
  usercompetency?: AddonCompetencyRating;
  /** In a finished plan: the rating of the day on which it was finished. */
  usercompetencyplan?: AddonCompetencyRating;
}

export interface AddonCompetencyPlanData {
  plan: AddonCompetencyPlan;
  competencycount: number;
  proficientcompetencycount: number;
  proficientcompetencypercentage: number;
  proficientcompetencypercentageformatted: string;
  competencies: AddonCompetencyPlanCompetency[];
}

/** The person in an answer about their competencies. */
export interface AddonCompetencyUser {
  id: number;
  fullname: string;
  profileimageurl?: string;
}

/** Why somebody was rated. Texts are plain. */
export interface AddonCompetencyEvidence {
  id: number;
  /** What it is, for a text of the app with `desca` in it. Empty when the description says all. */
  descidentifier?: string;
  desca?: string;
  description?: string;
  actionuser?: AddonCompetencyUser;
  /** Seconds. */
  timemodified: number;
  gradename: string;
  note?: string;
}

export interface AddonCompetencyDetails {
  competency: AddonCompetencyCompetency;
  comppath: AddonCompetencyPath;
  hasrelatedcompetencies: boolean;
  relatedcompetencies: AddonCompetencyCompetency[];
}

/** What a person knows, and what proves it. */
export interface AddonCompetencyUserCompetencySummary {
  user: AddonCompetencyUser;
  competency: AddonCompetencyDetails;
  usercompetency?: AddonCompetencyRating & { status?: number; statusname?: string };
  usercompetencyplan?: AddonCompetencyRating;
  usercompetencycourse?: AddonCompetencyRating;
  evidence: AddonCompetencyEvidence[];
}

export interface AddonCompetencyInPlan {
  plan: Pick<AddonCompetencyPlan, 'id' | 'status'>;
  usercompetencysummary: AddonCompetencyUserCompetencySummary;
}

/** An activity that teaches a competency. */
export interface AddonCompetencyActivity {
  id: number;
  /** Markup. */
  name: string;
  url: string;
  iconurl?: string;
}

export interface AddonCompetencyInCourse {
  coursemodules: AddonCompetencyActivity[];
  usercompetencysummary: AddonCompetencyUserCompetencySummary;
}

export interface AddonCompetencyCourseCompetency {
  competency: AddonCompetencyCompetency;
  comppath: AddonCompetencyPath;
  usercompetencycourse?: AddonCompetencyRating;
}

export interface AddonCompetencyCourseCompetencies {
  cangradecompetencies?: boolean;
  settings: { pushratingstouserplans?: boolean };
  statistics: {
    /** Whether the person can be rated there: teachers can't. */
    canbegradedincourse?: boolean;
    competencycount: number;
    proficientcompetencycount: number;
    proficientcompetencypercentage: number;
    canmanagecoursecompetencies?: boolean;
    leastproficientcount: number;
    /** Those that most people still have to learn. */
    leastproficient: AddonCompetencyCompetency[];
  };
  competencies: AddonCompetencyCourseCompetency[];
}

export interface AddonCompetencySummary {
  competency: Pick<AddonCompetencyDetails, 'competency' | 'comppath'>;
  /** The caller's own. */
  usercompetency?: { userid: number };
}

type Viewed<Place extends object> = SiteFunction<Place, SiteDone>;

/** Without `userid`, all of them are about the caller. */
declare global {
  interface SiteFunctions {
    tool_lp_data_for_plans_page: SiteFunction<
      { userid?: number },
      { plans: AddonCompetencyPlan[] }
    >;
    tool_lp_data_for_plan_page: SiteFunction<{ planid: number }, AddonCompetencyPlanData>;
    core_competency_get_in_plan: SiteFunction<
      { planid: number; competencyid: number },
      AddonCompetencyInPlan
    >;
    core_competency_get_in_course: SiteFunction<
      { courseid: number; competencyid: number; userid?: number },
      AddonCompetencyInCourse
    >;
    core_competency_get_all_in_course: SiteFunction<
      { courseid: number; userid?: number },
      AddonCompetencyCourseCompetencies
    >;
    core_competency_get_summary: SiteFunction<{ competencyid: number }, AddonCompetencySummary>;

    // Somebody looks at one. The second is for finished plans.
    core_competency_user_competency_viewed_in_plan: Viewed<PlanView>;
    core_competency_user_competency_plan_viewed: Viewed<PlanView>;
    core_competency_user_competency_viewed_in_course: Viewed<{
      courseid: number;
      competencyid: number;
      userid?: number;
    }>;
    core_competency_competency_viewed: Viewed<{ competencyid: number }>;
  }
}

interface PlanView {
  planid: number;
  competencyid: number;
  userid?: number;
}
