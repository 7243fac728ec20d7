import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModH5PActivitySiteRecord {
  /** The activity's own id, not that of its module. */
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  /** 0: not graded; 2: the average of all attempts counts; else the one that the site marks. */
  grademethod: number;
  /** The content's package. Its address changes with its content. */
  packageurl: string;
  /** The site's own page that plays the content; its parameters say what to show around it. */
  embedurl: string;
  /** Whether attempts of this person are kept. */
  enabletracking: boolean;
  /** Whether the site remembers where this person has stopped. */
  savestate: boolean;
  /** Whether this person may look at the attempts of others. */
  canreview: boolean;
  /** How many attempts this person has made. */
  attemptscount: number;
  /** Where this person has stopped. */
  state?: AddonModH5PActivityState;
}

export interface AddonModH5PActivityState {
  /** The attempt that it belongs to, and may go on with. */
  attemptkey: string;
  /** Written by the content itself. */
  value: string;
}

/** Something that people can choose or connect. */
export interface AddonModH5PActivityChoice {
  id: string;
  /** Markup. */
  description: string;
}

/** What somebody has achieved in a content, or in a part of it. */
export interface AddonModH5PActivityStatement {
  /** Made up by the device. The site counts each once. */
  id: string;
  /** The same for all that belongs to one attempt. */
  attemptkey: string;
  /** Which part of the content it is about; absent for the whole, which ends the attempt. */
  part?: string;
  /** The question: markup. */
  description: string;
  /** As in "choice" or "fill-in". */
  interactiontype: string;
  choices: AddonModH5PActivityChoice[];
  /** What the choices are connected with. */
  targets: AddonModH5PActivityChoice[];
  /** All right answers, in the same form as the response: ids or texts with "[,]" between them, pairs with "[.]". */
  correct: string[];
  response: string;
  score?: { raw: number; max: number };
  success?: boolean;
  completion: boolean;
  /** In seconds. */
  duration: number;
}

export interface AddonModH5PActivitySiteAttempt {
  id: number;
  /** Counts the person's attempts, from 1. */
  attempt: number;
  userid: number;
  /** In seconds, as all times here. */
  timecreated: number;
  timemodified: number;
  rawscore: number;
  /** 0 when there is nothing to score. */
  maxscore: number;
  duration: number;
  completion: boolean;
  success: boolean | null;
}

export interface AddonModH5PActivityUserAttempts<Attempt = AddonModH5PActivitySiteAttempt> {
  userid: number;
  attempts: Attempt[];
  /** Those that count for the grade. */
  scored?: { title: string; attempts: Attempt[] };
}

/** An answer, and how it is shown: each flag is a line of its own. */
export interface AddonModH5PActivityAnswer {
  /** Plain text. */
  answer?: string;
  correct?: boolean;
  incorrect?: boolean;
  text?: boolean;
  checked?: boolean;
  pass?: boolean;
  fail?: boolean;
}

/** What somebody has answered to one question. Descriptions are markup. */
export interface AddonModH5PActivityResult {
  id: number;
  description: string;
  content?: string;
  options?: {
    description: string;
    correctanswer?: AddonModH5PActivityAnswer;
    useranswer?: AddonModH5PActivityAnswer;
  }[];
  /** The headings of the options, as the site words them. */
  optionslabel?: string;
  correctlabel?: string;
  answerlabel?: string;
  rawscore: number;
  maxscore: number;
  /** Whether the site can show answers of this type. */
  track: boolean;
  interactiontype: string;
}

interface ByActivity {
  h5pactivityid: number;
}

declare global {
  interface SiteFunctions {
    mod_h5pactivity_get_h5pactivity: SiteFunction<{ cmid: number }, AddonModH5PActivitySiteRecord>;
    mod_h5pactivity_view_h5pactivity: SiteFunction<ByActivity, SiteDone>;
    /** In the order in which it was done. A state without a value forgets the former one. */
    mod_h5pactivity_save_results: SiteFunction<
      ByActivity & {
        statements: (AddonModH5PActivityStatement & { age: number })[];
        /** `age` is how many seconds ago that was. The newest counts, wherever it comes from. */
        state?: { attemptkey: string; value: string | null; age: number };
      },
      SiteDone
    >;
    mod_h5pactivity_get_user_attempts: SiteFunction<
      ByActivity & { userid: number },
      AddonModH5PActivityUserAttempts
    >;
    /** Pages count from 0. */
    mod_h5pactivity_get_users_attempts: SiteFunction<
      ByActivity & { page: number },
      { users: AddonModH5PActivityUserAttempts[]; hasmore: boolean }
    >;
    mod_h5pactivity_get_attempt_results: SiteFunction<
      ByActivity & { attemptid: number },
      AddonModH5PActivitySiteAttempt & { results: AddonModH5PActivityResult[] }
    >;
    /** Notes that somebody looks at all attempts, at those of a person, or at one. */
    mod_h5pactivity_log_report_viewed: SiteFunction<
      ByActivity & { userid?: number; attemptid?: number },
      SiteDone
    >;
  }
}
