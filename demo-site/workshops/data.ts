import type {
  AddonModWorkshopAspectAnswer,
  AddonModWorkshopDemand,
} from '../../src/activities/workshop/workshop.contract.ts';
import { WORKSHOP_PHASES } from '../../src/activities/workshop/workshop.contract.ts';
import type { Attachment } from '../core/attachments.ts';
import type { Person } from '../core/people.ts';
import { requireById } from '../core/refusal.ts';
import type { Text } from '../core/text.ts';
import { requireActivity } from '../courses/activities.ts';
import { coursesOf, enrolmentOf, teaches } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import type { Call, OpenCall } from '../feature.ts';

/** Something that is judged. What it has beside its text depends on the strategy. */
export interface Aspect {
  id: number;
  description: Text;
  weight: number;
  grade?: number;
  scale?: Text;
  grade0?: Text;
  grade1?: Text;
  levels?: { grade: number; definition: Text }[];
}

/** A workshop and its rules. */
export interface Workshop {
  id: number;
  phase: number;
  strategy: string;
  aspects: Aspect[];
  /** With yes and no: what is left of the grade, in percent, by the number of errors. */
  errorGrades?: number[];
  text: AddonModWorkshopDemand;
  file: AddonModWorkshopDemand;
  nattachments: number;
  filetypes?: string;
  feedback: AddonModWorkshopDemand;
  feedbackfiles?: number;
  /** The highest grades for a submission and for assessing. */
  grade: number;
  gradinggrade: number;
  /** In seconds; absent without an end. */
  submissionend?: number;
  assessmentend?: number;
  instructauthors: Text;
  instructreviewers: Text;
  conclusion?: Text;
  /** Students who help to judge, and what they may do. */
  assistants?: Record<number, 'allocate' | 'override'>;
}

export interface Submission {
  id: number;
  workshopid: number;
  userid: number;
  title: Text;
  /** Markup. */
  content: Text;
  files: Attachment[];
  modified: number;
  /** The edit that has made this version. */
  editid?: string;
  published?: boolean;
  gradeover?: number;
  gradeoverby?: number;
  feedback?: Text;
  evaluated?: Version;
}

export interface Assessment {
  id: number;
  submissionid: number;
  userid: number;
  weight: number;
  /** 0 while nothing was said. */
  modified: number;
  editid?: string;
  answers: AddonModWorkshopAspectAnswer[];
  feedback: Text;
  files: Attachment[];
  gradinggradeover?: number;
  gradinggradeoverby?: number;
  feedbackreviewer?: Text;
  evaluated?: Version;
}

interface Version {
  modified: number;
  editid?: string;
}

/** What the feature "workshops" keeps. */
export interface WorkshopData {
  workshops: Workshop[];
  submissions: Submission[];
  assessments: Assessment[];
}

/** A workshop in its course, with all that people have made in it. */
export interface Place {
  workshop: Workshop;
  module: Module;
  submissions: Submission[];
  assessments: Assessment[];
}

export function requireWorkshop(
  call: Call<WorkshopData>,
  wanted: { cmid?: number; instance?: number },
): Place {
  return placeOf(call, requireActivity(call, 'workshop', wanted));
}

export function placeOf({ data }: { data: WorkshopData }, module: Module): Place {
  const workshop = requireById(data.workshops, module.instance);
  const submissions = data.submissions.filter(({ workshopid }) => workshopid === workshop.id);
  const ids = submissions.map(({ id }) => id);

  return {
    ...{ workshop, module, submissions },
    assessments: data.assessments.filter(({ submissionid }) => ids.includes(submissionid)),
  };
}

export function requireSubmission(submissionid: number, call: Call<WorkshopData>) {
  const submission = requireById(call.data.submissions, submissionid);

  return { submission, ...requireWorkshop(call, { instance: submission.workshopid }) };
}

export function requireAssessment(assessmentid: number, call: Call<WorkshopData>) {
  const assessment = requireById(call.data.assessments, assessmentid);

  return { assessment, ...requireSubmission(assessment.submissionid, call) };
}

/** What somebody may do now. */
export function rightsOf({ site, now }: OpenCall, { workshop, module }: Place, person: Person) {
  const { submission, assessment } = WORKSHOP_PHASES;
  const { phase, submissionend = Infinity, assessmentend = Infinity, assistants } = workshop;
  const isTeacher = teaches(site, person, module.course);
  const helps = assistants?.[person.id];
  const isStudent = !helps && enrolmentOf(site, person, module.course)?.role === 'student';
  const isOpen = isStudent && phase === submission && now < submissionend;

  return {
    cansubmit: isStudent,
    creatingsubmissionallowed: isOpen,
    modifyingsubmissionallowed: isOpen,
    assessingallowed: phase === assessment && now < assessmentend,
    canviewallsubmissions: isTeacher || !!helps,
    canallocate: isTeacher || helps === 'allocate',
    canoverridegrades: isTeacher || helps === 'override',
    canpublishsubmissions: isTeacher,
  };
}

/** Those who are to hand something in. */
export const studentsOf = ({ site }: OpenCall, { module, workshop }: Place): Person[] =>
  coursesOf(site)
    .enrolments.filter(({ courseid, role }) => courseid === module.course && role === 'student')
    .filter(({ userid }) => !workshop.assistants?.[userid])
    .flatMap(({ userid }) => site.person(userid) ?? [])
    .filter(({ status }) => status !== 'deleted')
    .sort((one, other) => one.lastname.localeCompare(other.lastname));
