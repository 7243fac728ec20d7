import type { SiteDone, SiteFunction } from '../../services/sites/protocol.contract';

/** "overdue" waits for its submission after the time has ended; "abandoned" was never submitted. */
export type AddonModQuizAttemptState = 'inprogress' | 'overdue' | 'finished' | 'abandoned';

/** One way to take a quiz, from its start to its submission. */
export interface AddonModQuizAttempt {
  id: number;
  quiz: number;
  /** Counts the person's attempts at the quiz, from 1. */
  attempt: number;
  /** The use of the questions: their fields carry it in their names. */
  uniqueid: number;
  state: AddonModQuizAttemptState;
  currentpage: number;
  /** Times are in seconds. */
  timestart: number;
  timefinish?: number;
  /** When its time ends; absent when it has no end. */
  endtime?: number;
  /** Until when an overdue attempt may be submitted. */
  timecheckstate?: number;
  /** Marks, when the person may see them. */
  sumgrades?: number;
  /** Whether the person may look at it now, and why not. */
  canreview: boolean;
  cannotreviewmessage?: string;
}

export interface AddonModQuizSiteRecord {
  /** The quiz's own id, and that of its module. */
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  timeopen?: number;
  timeclose?: number;
  /** In seconds; absent when there is no limit. */
  timelimit?: number;
  /** How long an attempt may still be submitted after its time has ended. */
  graceperiod?: number;
  /** Seconds between a change and its being saved on the site; absent where that isn't wanted. */
  autosaveperiod?: number;
  preferredbehaviour: string;
  /** "sequential": page after page, without going back. */
  navmethod: 'free' | 'sequential';
  allowofflineattempts: boolean;
  /** How many attempts people have; 0 for any number. */
  maxattempts: number;
  grademethod: 'highest' | 'average' | 'first' | 'last';
  /** The sum of all marks, and the highest grade that they are turned into. */
  sumgrades: number;
  grade: number;
  decimalpoints: number;
  hasquestions: number;
  /** The types of questions in it. */
  questiontypes: string[];

  /** The rules for taking it. */
  activerulenames: string[];
  /** Why the person can't begin a new attempt now. */
  preventnewattemptreasons: string[];
  /** The person's own, oldest first. */
  attempts: AddonModQuizAttempt[];
  /** The person's grade, when they may see it. */
  finalgrade?: number;
  gradeoverridden?: boolean;
  gradebookfeedback?: string;
  /** What the site says to such a grade. Markup. */
  overallfeedback?: string;
}

/** A question as the site shows it. Its fields carry the names under which the site takes them back. */
export interface AddonModQuizSiteQuestion {
  slot: number;
  /** From 0. */
  page: number;
  type: string;
  /** Only on pages and reviews. */
  html?: string;
  /** Absent for parts that only inform. */
  questionnumber?: string;
  status?: string;
  stateclass: string;
  /** When the person's answer last changed, in seconds. */
  lastactiontime?: number;
  /** It opens once the question before it was answered. */
  blockedbyprevious?: boolean;
}

export interface AddonModQuizAttemptPage {
  attempt: AddonModQuizAttempt;
  questions: AddonModQuizSiteQuestion[];
  /** -1 when the summary comes next. */
  nextpage: number;
  /** The site's time, in seconds. */
  timenow: number;
}

/** Values by the names of their fields. */
export type AddonModQuizAnswers = Record<string, string>;

declare global {
  interface SiteFunctions {
    mod_quiz_get_quiz: SiteFunction<{ cmid: number }, AddonModQuizSiteRecord>;
    mod_quiz_view_quiz: SiteFunction<{ quizid: number }, SiteDone>;
    /** Goes on with the attempt that isn't finished, else begins a new one. Only here the site asks for the rules' data. */
    mod_quiz_start_attempt: SiteFunction<
      { quizid: number; preflightdata: AddonModQuizAnswers },
      AddonModQuizAttempt
    >;
    /** A page of questions, or with -1 all of them. */
    mod_quiz_get_attempt_data: SiteFunction<
      { attemptid: number; page: number },
      AddonModQuizAttemptPage
    >;
    /** All questions, without their markup. */
    mod_quiz_get_attempt_summary: SiteFunction<
      { attemptid: number },
      Omit<AddonModQuizAttemptPage, 'nextpage'>
    >;
    mod_quiz_view_attempt: SiteFunction<{ attemptid: number; page: number }, SiteDone>;
    mod_quiz_view_attempt_summary: SiteFunction<{ attemptid: number }, SiteDone>;
    /** Keeps answers while somebody thinks: nothing is judged yet. They count when the attempt is submitted. */
    mod_quiz_save_attempt: SiteFunction<{ attemptid: number; data: AddonModQuizAnswers }, SiteDone>;
    /**
     * Takes the answers to some of the questions, and with `finishattempt` submits all. `timeup` tells that the time has
     * ended. Refuses answers to a question that was answered elsewhere meanwhile ("submissionoutofsequencefriendlymessage")
     * and whatever comes after the attempt was closed ("attemptalreadyclosed").
     */
    mod_quiz_process_attempt: SiteFunction<
      { attemptid: number; data: AddonModQuizAnswers; finishattempt: boolean; timeup: boolean },
      { state: AddonModQuizAttemptState }
    >;
    /** A page of a finished attempt, or with -1 all of it. */
    mod_quiz_get_attempt_review: SiteFunction<
      { attemptid: number; page: number },
      {
        attempt: AddonModQuizAttempt;
        /** What else there is to say about the attempt. `content` is markup. */
        additionaldata: { id: string; title: string; content: string }[];
        questions: AddonModQuizSiteQuestion[];
      }
    >;
    mod_quiz_view_attempt_review: SiteFunction<{ attemptid: number }, SiteDone>;
  }
}
