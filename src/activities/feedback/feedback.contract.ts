import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';
import type {
  AddonModFeedbackItem,
  AddonModFeedbackProgress,
  AddonModFeedbackStep,
} from './feedback-rules.contract';

export interface AddonModFeedbackRecord {
  /** The feedback's own id, not that of its module. */
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  /** Whether its questions have numbers. */
  autonumbering: boolean;
  /** Whether people may answer more than once. */
  multiplesubmit: boolean;
  /** How many questions it asks. */
  itemscount: number;
}

/** What the caller may do in a feedback now. */
export interface AddonModFeedbackAccessInformation {
  isempty: boolean;
  isopen: boolean;
  /** Whether nobody learns who has answered what. */
  isanonymous: boolean;
  /** Whether the caller is among those who are asked. */
  cancomplete: boolean;
  /** Not any more, for example, once they have answered. */
  cansubmit: boolean;
  canedititems: boolean;
  canviewreports: boolean;
  canviewanalysis: boolean;
}

/** What somebody has answered and not finished yet. */
export interface AddonModFeedbackUnfinished extends AddonModFeedbackProgress {
  /** Absent when nothing is begun. */
  responseid?: string;
}

/** What comes of a page that was sent. */
export interface AddonModFeedbackOutcome {
  completed: boolean;
  /** The page that comes next, where it isn't completed. */
  jumpto?: number;
  /** What people read at the end; markup. */
  completionpagecontents?: string;
  /** The address to which they go on. */
  siteaftersubmit?: string;
}

/** What all have answered to one question. */
export interface AddonModFeedbackAnalysedItem extends Pick<
  AddonModFeedbackItem,
  'id' | 'typ' | 'name' | 'itemnumber' | 'display'
> {
  /** How many have answered it. */
  answered: number;
  /** For choices and numbers: what was answered, as markup, and how often. */
  counts?: { label: string; count: number }[];
  /** Of numbers. */
  average?: number;
  /** What people have written, as text. */
  texts?: string[];
}

export interface AddonModFeedbackAnalysis {
  completedcount: number;
  items: AddonModFeedbackAnalysedItem[];
}

/** Somebody who hasn't answered. */
export interface AddonModFeedbackNonRespondent {
  id: number;
  fullname: string;
  profileimageurl?: string;
  /** Whether they have begun. */
  started: boolean;
}

/** One of the completed responses. Those without a name are told apart by their number. */
export interface AddonModFeedbackResponse {
  id: number;
  number: number;
  user?: { id: number; fullname: string; profileimageurl?: string };
  /** In seconds; absent where it could tell who it was. */
  timemodified?: number;
}

export interface AddonModFeedbackResponseDetails extends AddonModFeedbackResponse {
  /** The questions that were asked, in their order. */
  answers: (Pick<AddonModFeedbackItem, 'id' | 'name' | 'itemnumber'> & {
    /** One for each choice, as markup; texts are text. Empty: no answer. */
    given: string[];
    ismarkup: boolean;
  })[];
}

declare global {
  interface SiteFunctions {
    mod_feedback_get_feedback: SiteFunction<{ cmid: number }, AddonModFeedbackRecord>;
    /** `formviewed`: not only its first screen, but its questions. */
    mod_feedback_view_feedback: SiteFunction<
      { feedbackid: number; formviewed?: boolean },
      SiteDone
    >;
    mod_feedback_get_feedback_access_information: SiteFunction<
      { feedbackid: number },
      AddonModFeedbackAccessInformation
    >;
    /** All of them, in their order. */
    mod_feedback_get_items: SiteFunction<{ feedbackid: number }, { items: AddonModFeedbackItem[] }>;
    mod_feedback_get_unfinished_response: SiteFunction<
      { feedbackid: number },
      AddonModFeedbackUnfinished
    >;
    /**
     * Takes a page. `responseid` is made up by who begins a response. One that is completed counts once, however often its
     * last page comes; it takes no other answers any more ("responseover").
     */
    mod_feedback_process_page: SiteFunction<
      AddonModFeedbackStep & { feedbackid: number; responseid: string },
      AddonModFeedbackOutcome
    >;
    /** Of one group, or with 0 of all whom the caller may see. */
    mod_feedback_get_analysis: SiteFunction<
      { feedbackid: number; groupid: number },
      AddonModFeedbackAnalysis
    >;
    /** Pages count from 0. */
    mod_feedback_get_responses: SiteFunction<
      { feedbackid: number; groupid: number; page: number },
      { total: number; responses: AddonModFeedbackResponse[]; hasmore: boolean }
    >;
    mod_feedback_get_response: SiteFunction<
      { feedbackid: number; responseid: number },
      AddonModFeedbackResponseDetails
    >;
    mod_feedback_get_non_respondents: SiteFunction<
      { feedbackid: number; groupid: number; page: number },
      { total: number; users: AddonModFeedbackNonRespondent[]; hasmore: boolean }
    >;
  }
}
