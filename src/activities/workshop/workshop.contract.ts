import type { SiteDone, SiteFile, SiteFunction } from '../../services/sites/protocol.contract';
import type { SiteChangeBase, SiteEditId } from '../../services/sync/change-base.contract';

/** The phases of a workshop, one after the other. */
export const WORKSHOP_PHASES = {
  setup: 10,
  submission: 20,
  assessment: 30,
  evaluation: 40,
  closed: 50,
} as const;

/** Whether something is asked for: not at all, if people like, or always. */
export type AddonModWorkshopDemand = 0 | 1 | 2;

/** Something that is judged in each submission. What it has beside its text depends on the strategy. */
export interface AddonModWorkshopAspect {
  id: number;
  /** Markup. */
  description: string;
  /** How much it counts. */
  weight: number;
  /** Points for each aspect: the highest number, or the words of a scale, from the least on. */
  grade?: number;
  scale?: string;
  /** Yes or no: what both are called. */
  grade0?: string;
  grade1?: string;
  /** A rubric: its levels, from the least on. */
  levels?: { grade: number; definition: string }[];
}

/** What a reviewer says about an aspect. */
export interface AddonModWorkshopAspectAnswer {
  aspectid: number;
  /** Points, the place in the scale from 1, 0 or 1 for no or yes, or the grade of a level. */
  grade: number | null;
  /** Plain text. */
  comment: string;
}

export interface AddonModWorkshopAssessmentRecord {
  id: number;
  reviewerid: number;
  reviewerfullname: string;
  reviewerpictureurl?: string;
  /** How much it counts, from 0 to 16. */
  weight: number;
  /** In seconds; 0 while nothing was said. */
  timemodified: number;
  current: AddonModWorkshopAspectAnswer[];
  /** Markup, for the author. */
  feedbackauthor: string;
  feedbackattachmentfiles: SiteFile[];
  /** What it gives the submission. Absent while there is none, or the caller doesn't see it yet. */
  grade?: number;
  /** What the reviewer gets for it. */
  gradinggrade?: number;
  /** What a teacher gives in place of that. */
  gradinggradeover?: number;
  gradinggradeoverby?: number;
  /** Markup, for the reviewer. */
  feedbackreviewer: string;
  /** When a teacher has last changed weight, grade or feedback, in seconds; 0 for never. */
  timeevaluated: number;
}

export interface AddonModWorkshopSubmissionRecord {
  id: number;
  workshopid: number;
  authorid: number;
  authorfullname: string;
  authorpictureurl?: string;
  /** Plain text. */
  title: string;
  /** Markup. */
  content: string;
  attachmentfiles: SiteFile[];
  /** In seconds. */
  timemodified: number;
  /** Whether all may read it once the workshop is closed. */
  published: boolean;
  /** Absent while there is none, or the caller doesn't see it yet. */
  grade?: number;
  /** What a teacher gives in place of that. */
  gradeover?: number;
  gradeoverby?: number;
  /** Markup, from whoever has evaluated it. */
  feedbackauthor: string;
  timeevaluated: number;
  /** Those that the caller may see: their own, and later those that others have written. */
  assessments: AddonModWorkshopAssessmentRecord[];
}

/** Something that the caller has to do in a phase, or should know. */
export interface AddonModWorkshopTask {
  /** As in "submit" or "assess". */
  code: string;
  title: string;
  /** Markup. */
  details?: string;
  /** A page of the site. */
  link?: string;
  /** Nothing while it is to do, an empty text when it failed, "info", or "1" when it is done. */
  completed?: string | null;
}

export interface AddonModWorkshopPhase {
  code: number;
  title: string;
  tasks: AddonModWorkshopTask[];
  /** Of the type "switchphase" where the caller may change to this phase. */
  actions: { type: string; url?: string }[];
}

/** What the caller may do now. */
export interface AddonModWorkshopAccessRecord {
  cansubmit: boolean;
  creatingsubmissionallowed: boolean;
  modifyingsubmissionallowed: boolean;
  assessingallowed: boolean;
  canviewallsubmissions: boolean;
  /** May decide how much an assessment counts. */
  canallocate: boolean;
  canoverridegrades: boolean;
  canpublishsubmissions: boolean;
}

/** Somebody who takes part, for those who see all. */
export interface AddonModWorkshopParticipant {
  id: number;
  fullname: string;
  profileimageurl?: string;
  groups: number[];
  /** 0 without one. */
  submissionid: number;
  /** How many assessments they have to write, and how many they have written. */
  allocated: number;
  assessed: number;
  /** What they get for their submission, and for assessing. */
  grade?: number;
  gradinggrade?: number;
}

export interface AddonModWorkshopRecord {
  /** The workshop's own id, not that of its module. */
  id: number;
  coursemodule: number;
  course: number;
  name: string;
  /** One of `WORKSHOP_PHASES`. */
  phase: number;
  /** How submissions are judged, as in "rubric". */
  strategy: string;
  /** Markup: what people should know while they submit, while they assess, and at the end. */
  instructauthors: string;
  instructreviewers: string;
  conclusion: string;
  submissiontypetext: AddonModWorkshopDemand;
  submissiontypefile: AddonModWorkshopDemand;
  maxbytes: number;
  nattachments: number;
  /** As sites write types of files; empty for all. */
  submissionfiletypes: string;
  overallfeedbackmode: AddonModWorkshopDemand;
  overallfeedbackfiles: number;
  overallfeedbackmaxbytes: number;
  /** The highest grades for a submission and for assessing. */
  grade: number;
  gradinggrade: number;
  /** In seconds; 0 for none. */
  submissionend: number;
  assessmentend: number;
  access: AddonModWorkshopAccessRecord;
  phases: AddonModWorkshopPhase[];
  /** What is judged. */
  form: AddonModWorkshopAspect[];
  /** All that the caller may read: their own, those to assess, and later those that are published. */
  submissions: AddonModWorkshopSubmissionRecord[];
  /** What the caller gets for assessing, once the workshop is closed. */
  ownassessmentgrade?: number;
  /** For those who see all. */
  participants?: AddonModWorkshopParticipant[];
}

/** What somebody hands in. */
export interface AddonModWorkshopSubmissionText {
  title: string;
  content: string;
}

declare global {
  interface SiteFunctions {
    /** All that the screens of a workshop show. */
    mod_workshop_get_workshop: SiteFunction<{ cmid: number }, AddonModWorkshopRecord>;
    mod_workshop_view_workshop: SiteFunction<{ workshopid: number }, SiteDone>;
    mod_workshop_view_submission: SiteFunction<{ submissionid: number }, SiteDone>;
    mod_workshop_add_submission: SiteFunction<
      AddonModWorkshopSubmissionText & SiteEditId & { workshopid: number; attachmentsid: number },
      { submissionid: number }
    >;
    /** Without `attachmentsid`, the files stay as they are. */
    mod_workshop_update_submission: SiteFunction<
      AddonModWorkshopSubmissionText &
        Partial<SiteChangeBase> & { submissionid: number; attachmentsid?: number },
      { submissionid: number }
    >;
    mod_workshop_delete_submission: SiteFunction<{ submissionid: number }, SiteDone>;
    mod_workshop_update_assessment: SiteFunction<
      SiteChangeBase & {
        assessmentid: number;
        answers: AddonModWorkshopAspectAnswer[];
        feedbackauthor: string;
        attachmentsid?: number;
        weight?: number;
      },
      SiteDone
    >;
    /** What is absent stays as it is. */
    mod_workshop_evaluate_assessment: SiteFunction<
      SiteChangeBase & {
        assessmentid: number;
        weight?: number;
        /** Nothing to take it back. */
        gradinggradeover?: number | null;
        feedbackreviewer?: string;
      },
      SiteDone
    >;
    mod_workshop_evaluate_submission: SiteFunction<
      SiteChangeBase & {
        submissionid: number;
        gradeover?: number | null;
        feedbackauthor?: string;
        published?: boolean;
      },
      SiteDone
    >;
  }
}
