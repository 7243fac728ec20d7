import type { SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModSurveyQuestion {
  id: number;
  /** 0, or the id of the group that the question belongs to. */
  parent: number;
  /**
   * For a group, which scales it asks: 1 what people found, 2 what they would prefer, others both. For a question on its
   * own, 0 asks for a text, and more for one of the options.
   */
  type: number;
  text: string;
  /** Markup, below the heading of a group. */
  intro: string;
  /** The ids of a group's questions, with commas; empty for others. */
  multi: string;
  /** The answers to choose from, with commas. */
  options: string;
  /** Whether a question on its own has to be answered. */
  required?: boolean;
}

export interface AddonModSurveyRecord {
  /** The survey's own id, not that of its module. */
  id: number;
  cmid: number;
  name: string;
  /** Whether the caller has answered. That can be done once. */
  surveydone: boolean;
  questions: AddonModSurveyQuestion[];
}

declare global {
  interface SiteFunctions {
    mod_survey_get_survey: SiteFunction<{ cmid: number }, AddonModSurveyRecord>;
    /** By the survey's own id. */
    mod_survey_view_survey: SiteFunction<{ surveyid: number }, { status: boolean }>;
    /** Keys are "q" and the question's id, or "qP" for what people would prefer. Options are numbered from 1. */
    mod_survey_submit_answers: SiteFunction<
      { surveyid: number; answers: { key: string; value: string }[] },
      { status: boolean }
    >;
  }
}
