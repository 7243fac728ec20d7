import type { SiteDone, SiteFile, SiteFunction } from '../../services/sites/protocol.contract';
import type { SiteChangeBase, SiteEditId } from '../../services/sync/change-base.contract';

/** A kind of content that a submission or its feedback is made of, as an assignment uses it. */
export interface AddonModAssignKind {
  /** As in "onlinetext", "file" or "comments". */
  type: string;
  name: string;
  /** For files: how many, how large (0 stands for the limit of the course) and of which types. */
  maxfiles?: number;
  maxbytes?: number;
  filetypes?: string;
  /**
   * For a kind that a site plug-in brings: what was given, or what people begin with. The site takes it back as a whole, in
   * the field `<type>_data`.
   */
  data?: AddonModAssignOwnData;
}

export type AddonModAssignOwnData = Record<string, unknown>;

/** What somebody gave of one kind. */
export interface AddonModAssignPlugin extends AddonModAssignKind {
  /** Markup as it was written: in all its languages, with placeholders for the addresses of its files. */
  text?: string;
  files?: SiteFile[];
}

export interface AddonModAssignRecord {
  /** The assignment's own id, not that of its module. */
  id: number;
  cmid: number;
  course: number;
  name: string;
  /** Files that come with the description, and what to do, which shows only while people work on it. */
  introattachments: SiteFile[];
  activity?: string;
  /** Whether the files show only while people work on it, too. */
  submissionattachments: boolean;
  /** In seconds; 0 for none. */
  allowsubmissionsfromdate: number;
  duedate: number;
  cutoffdate: number;
  timelimit: number;
  /** -1 for any number. */
  maxattempts: number;
  attemptreopenmethod: 'none' | 'manual' | 'untilpass';
  teamsubmission: boolean;
  preventsubmissionnotingroup: boolean;
  requiresubmissionstatement: boolean;
  /** Markup. Absent when the site doesn't send it. */
  submissionstatement?: string;
  /** Whether people say themselves when their work is ready to be graded. */
  submissiondrafts: boolean;
  blindmarking: boolean;
  revealidentities: boolean;
  markingworkflow: boolean;
  submissionplugins: AddonModAssignKind[];
  feedbackplugins: AddonModAssignKind[];
  /** Whether the caller sees what the others have given. */
  cangrade: boolean;
}

export interface AddonModAssignSubmission {
  id: number;
  /** 0 for that of a team. */
  userid: number;
  attemptnumber: number;
  /** In seconds. */
  timemodified: number;
  timestarted?: number;
  status: 'new' | 'draft' | 'reopened' | 'submitted';
  plugins: AddonModAssignPlugin[];
}

export interface AddonModAssignAttempt {
  submission?: AddonModAssignSubmission;
  submissiongroup?: number;
  submissiongroupname?: string;
  submissiongroupmemberswhoneedtosubmit?: number[];
  usergroups: number[];
  submissionsenabled: boolean;
  locked: boolean;
  extensionduedate: number;
  gradingstatus: string;
  cansubmit: boolean;
  canedit: boolean;
  /** Whether the person whose work it is can still change it. */
  caneditowner: boolean;
}

export interface AddonModAssignFeedback {
  /** Points, or the place in the scale; nothing without a grade. */
  grade?: number;
  grader?: number;
  /** Markup. */
  gradefordisplay?: string;
  gradeddate?: number;
  plugins: AddonModAssignPlugin[];
}

export interface AddonModAssignSummary {
  participantcount: number;
  submissiondraftscount: number;
  submissionssubmittedcount: number;
  submissionsneedgradingcount: number;
  submissionsenabled: boolean;
}

export interface AddonModAssignStatus {
  /** Absent for those who only grade. */
  lastattempt?: AddonModAssignAttempt;
  previousattempts: { attemptnumber: number; submission: AddonModAssignSubmission }[];
  feedback?: AddonModAssignFeedback;
  gradingsummary?: AddonModAssignSummary;
}

/** Somebody whose work is graded. Where names are hidden, `id` is a number that tells nothing. */
export interface AddonModAssignParticipant {
  id: number;
  /** Absent where names are hidden. */
  fullname?: string;
  profileimageurl?: string;
  status: AddonModAssignSubmission['status'];
  requiregrading: boolean;
  grantedextension: boolean;
  gradingstatus: string;
  groupname?: string;
}

/** Whose work is meant; `isblind` says that the number hides a name. */
interface Whose {
  assignid: number;
  userid: number;
  isblind: boolean;
}

/** What goes to the site of each kind, by the names of its fields. */
export type AddonModAssignPluginData = Record<string, unknown>;

declare global {
  interface SiteFunctions {
    mod_assign_get_assignment: SiteFunction<{ cmid: number }, AddonModAssignRecord>;
    /** The caller's own when no person is named. */
    mod_assign_get_submission_status: SiteFunction<
      { assignid: number; userid?: number; isblind?: boolean; groupid?: number },
      AddonModAssignStatus
    >;
    /** For those who grade. */
    mod_assign_list_participants: SiteFunction<
      { assignid: number; groupid: number },
      AddonModAssignParticipant[]
    >;
    /** The work of all participants at once, by their numbers in the list. */
    mod_assign_get_submissions: SiteFunction<
      { assignid: number },
      { id: number; status: AddonModAssignStatus }[]
    >;
    mod_assign_view_assign: SiteFunction<{ assignid: number }, SiteDone>;
    mod_assign_start_submission: SiteFunction<{ assignid: number }, SiteDone>;
    /** Takes the place of what the caller, or their team, has given before. */
    mod_assign_save_submission: SiteFunction<
      SiteChangeBase & {
        assignid: number;
        plugindata: AddonModAssignPluginData;
        acceptstatement: boolean;
      },
      SiteDone
    >;
    mod_assign_submit_for_grading: SiteFunction<
      SiteEditId & { assignid: number; acceptstatement: boolean },
      SiteDone
    >;
    mod_assign_remove_submission: SiteFunction<SiteChangeBase & { assignid: number }, SiteDone>;
    mod_assign_save_grade: SiteFunction<
      Whose &
        SiteChangeBase & {
          /** -1 for none. */
          grade: number;
          attemptnumber: number;
          /**
           * When the work was last changed that the teacher has read, in seconds. The site refuses the grade with "workchanged"
           * if there is a newer one; without it, any will do.
           */
          workmodified?: number;
          /** Whether another attempt follows this one. Where one does already, nothing happens. */
          addattempt: boolean;
          workflowstate: string;
          applytoall: boolean;
          /** The place in its scale for each outcome, by its number among the grades; 0 for none. */
          outcomes: Record<string, number>;
          plugindata: AddonModAssignPluginData;
        },
      SiteDone
    >;
  }
}
