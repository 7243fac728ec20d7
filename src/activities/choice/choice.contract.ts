import type { SiteFunction } from '../../services/sites/protocol.contract';

export interface AddonModChoiceOption {
  id: number;
  /** Markup. */
  text: string;
  /** How many people have chosen it. */
  countanswers: number;
  /** How many may choose it, where the choice limits that. */
  maxanswers: number;
  /** Whether the caller has chosen it. */
  checked: boolean;
}

export interface AddonModChoiceUser {
  userid: number;
  fullname: string;
  profileimageurl?: string;
}

export interface AddonModChoiceResult {
  /** That of the option. */
  id: number;
  text: string;
  maxanswer: number;
  numberofuser: number;
  percentageamountfixed: number;
  /** Empty unless the choice publishes who chose what. */
  userresponses: AddonModChoiceUser[];
}

export interface AddonModChoiceRecord {
  /** The choice's own id, not that of its module. */
  id: number;
  cmid: number;
  name: string;
  allowmultiple: boolean;
  /** Whether people may change or remove their answer. */
  allowupdate: boolean;
  limitanswers: boolean;
  /** Whether people see how many may still choose an option. */
  showavailable: boolean;
  /** Whether the results say who chose what. */
  publish: boolean;
  showresults: 'never' | 'afteranswer' | 'afterclose' | 'always';
  /** In seconds; absent when it is open from the beginning, or for ever. */
  timeopen?: number;
  timeclose?: number;
  options: AddonModChoiceOption[];
  /** Only when the caller may see them now. */
  results?: AddonModChoiceResult[];
}

declare global {
  interface SiteFunctions {
    mod_choice_get_choice: SiteFunction<{ cmid: number }, AddonModChoiceRecord>;
    /** By the choice's own id. */
    mod_choice_view_choice: SiteFunction<{ choiceid: number }, { status: boolean }>;
    /**
     * Takes the place of the caller's former answer; without options, that is removed. `time` says when somebody has chosen,
     * in seconds, unless that is now: what they have chosen or removed later stays, and the site tells that it was `overtaken`.
     */
    mod_choice_answer_choice: SiteFunction<
      { choiceid: number; optionids: number[]; time?: number },
      { status: boolean; overtaken?: boolean }
    >;
  }
}
