import type { SiteDone, SiteFile, SiteFunction } from '../../services/sites/protocol.contract';
import type {
  AddonModLessonGiven,
  AddonModLessonOutcome,
  AddonModLessonPage,
  AddonModLessonPageData,
  AddonModLessonResult,
  AddonModLessonRules,
  AddonModLessonStep,
} from './lesson-rules.contract';

export interface AddonModLessonMessage {
  message: string;
}

/** What keeps somebody from playing. */
export interface AddonModLessonPreventReason extends AddonModLessonMessage {
  reason: 'password' | 'notopen' | 'closed' | 'noretake';
}

/** A retake that isn't finished. */
export interface AddonModLessonOpenRetake {
  /** In seconds. */
  starttime: number;
  /** Where the person goes on. */
  pageid: number;
  steps: AddonModLessonStep[];
}

/** What the caller may do in a lesson, and has done. */
export interface AddonModLessonAccessInfo {
  /** Nothing counts for those who look after the lesson. */
  canmanage: boolean;
  /** Whether they see what others have done. */
  canviewreports: boolean;
  /** How many retakes are finished. The one that comes next has this number: they count from 0. */
  attemptscount: number;
  firstpageid: number;
  preventaccessreasons: AddonModLessonPreventReason[];
  open?: AddonModLessonOpenRetake;
}

export type AddonModLessonMenuPage = Pick<
  AddonModLessonPage,
  'id' | 'title' | 'display' | 'displayinmenublock'
>;

export interface AddonModLessonLessonData extends Omit<AddonModLessonRules, 'pages'> {
  /** The lesson's own id, not that of its module. */
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  /** In seconds; 0 when there is none. */
  timelimit: number;
  /** Whether it can be taken again, and the last retake be looked at. */
  retake: boolean;
  canreview: boolean;
  /** Whether it may be played without a connection. */
  allowofflineattempts: boolean;
  progressbar: boolean;
  /** Whether people see their points on the way. */
  ongoing: boolean;
  /** Whether people may go from page to page. */
  displaymenu: boolean;
  /** Pages show in a box of this size, in pixels. */
  slideshow: boolean;
  mediawidth: number;
  mediaheight: number;
  /** How many seconds people should take. */
  completiontimespent: number;
  /** What the highest grade is; 0 when it gives none. */
  grade: number;
  /** A link to what comes next; markup. */
  activitylink?: string;
  access: AddonModLessonAccessInfo;
  // The rest is empty as long as the caller hasn't given the password.
  mediafiles: SiteFile[];
  pages: AddonModLessonMenuPage[];
}

/** A student in the report of a lesson. */
export interface AddonModLessonStudent {
  id: number;
  fullname: string;
  profileimageurl?: string;
  /** In percent. */
  bestgrade: number;
  /** The first one first. `end` is absent for one that isn't finished; times are in seconds. */
  attempts: { try: number; grade?: number; timestart: number; end?: number }[];
}

export interface AddonModLessonRetakesOverview {
  /** Whether the lesson asks something. */
  lessonscored: boolean;
  numofattempts: number;
  /** In percent and seconds; null when nobody has finished. */
  avescore: number | null;
  highscore: number | null;
  lowscore: number | null;
  avetime: number | null;
  hightime: number | null;
  lowtime: number | null;
  students: AddonModLessonStudent[];
}

export interface AddonModLessonAnswerPage {
  title: string;
  /** What people call this type of page. */
  qtype: string;
  type: AddonModLessonPage['type'];
  /** Markup. */
  contents: string;
  /** Whether the person wasn't there. */
  grayout: boolean;
  answerdata?: {
    /** The answer as a disabled field or button, and how many have given it; both are markup. */
    answers: [answer: string, statistics?: string][];
    /** Markup. */
    response?: string;
    score?: string;
  };
}

export interface AddonModLessonUserRetake {
  userstats: {
    /** In percent. */
    grade?: number;
    /** Only when the retake is finished. */
    gradeinfo?: { earned: number; total: number };
    /** In seconds. */
    timetotake?: number;
    completed?: number;
  };
  answerpages: AddonModLessonAnswerPage[];
}

/** Lessons with a password ask for it each time. */
interface Unlocking {
  password?: string;
}

/** What somebody does in a retake. */
interface InRetake extends Unlocking {
  lessonid: number;
  /** Another one is refused ("retakeover"): it was finished elsewhere. */
  retake: number;
  /** When it began on the device, in case the site doesn't know of it yet. In seconds. */
  starttime: number;
}

declare global {
  interface SiteFunctions {
    mod_lesson_get_lesson: SiteFunction<{ cmid: number } & Unlocking, AddonModLessonLessonData>;
    mod_lesson_view_lesson: SiteFunction<{ lessonid: number }, SiteDone>;
    /** All pages with their solutions, for lessons that may be played without a connection. */
    mod_lesson_get_pages_possible_jumps: SiteFunction<
      { lessonid: number } & Unlocking,
      AddonModLessonPage[]
    >;
    /** Begins a retake, or goes on with the one that isn't finished. */
    mod_lesson_launch_attempt: SiteFunction<
      { lessonid: number } & Unlocking,
      { starttime: number; timenow: number; messages: AddonModLessonMessage[] }
    >;
    /** With `review` from the last finished retake. */
    mod_lesson_get_page_data: SiteFunction<
      { lessonid: number; pageid: number; review: boolean } & Unlocking,
      AddonModLessonPageData
    >;
    /** Takes a step. One that it knows already isn't taken again. */
    mod_lesson_process_page: SiteFunction<
      InRetake & { step: AddonModLessonStep },
      AddonModLessonOutcome
    >;
    /** What a step would bring. Nothing is noted. */
    mod_lesson_review_page: SiteFunction<
      { lessonid: number; pageid: number; given: AddonModLessonGiven } & Unlocking,
      AddonModLessonOutcome
    >;
    mod_lesson_finish_attempt: SiteFunction<
      InRetake & { outoftime: boolean; time: number },
      AddonModLessonResult
    >;
    /** Gives points to the text that somebody has written on a page. */
    mod_lesson_grade_essay: SiteFunction<
      { lessonid: number; userid: number; lessonattempt: number; pageid: number; score: number },
      SiteDone
    >;
    /** Of one group, or with 0 of all that the caller sees. */
    mod_lesson_get_attempts_overview: SiteFunction<
      { lessonid: number; groupid: number },
      AddonModLessonRetakesOverview
    >;
    mod_lesson_get_user_attempt: SiteFunction<
      { lessonid: number; userid: number; lessonattempt: number },
      AddonModLessonUserRetake
    >;
  }
}
