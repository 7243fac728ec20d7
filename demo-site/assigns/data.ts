import type { Person } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { requireActivity } from '../courses/activities.ts';
import { coursesOf, enrolmentOf } from '../courses/data.ts';
import type { Call, OpenCall } from '../feature.ts';
import type { Assign, AssignGrade, Submission } from './seed.ts';
import type { Module } from '../courses/seed.ts';

/** What the feature "assigns" keeps. */
export interface AssignData {
  assigns: Assign[];
  submissions: Submission[];
  grades: AssignGrade[];
}

/** An assignment in its course, when the caller may use it. */
export interface Task {
  assign: Assign;
  module: Module;
}

export function requireTask(
  call: Call<AssignData>,
  wanted: { cmid?: number; instance?: number },
): Task {
  const module = requireActivity(call, 'assign', wanted);
  const assign = call.data.assigns.find(({ id }) => id === module.instance);
  return { module, assign: assign ?? refuse('invalidrecord') };
}

/** Where names are hidden, teachers know people by such a number. */
const blindFrom = 900_000;
export const blindNumber = ({ id }: Assign, userid: number) =>
  blindFrom + ((id * 7919 + userid * 104_729) % 99_991);

export function studentsOf(call: OpenCall, { module, assign }: Task, groupid = 0): Person[] {
  const { enrolments, groups } = coursesOf(call.site);
  const members = groups.find(({ id }) => id === groupid)?.members;
  const people = enrolments
    .filter(({ courseid, role }) => courseid === module.course && role === 'student')
    .flatMap(({ userid }) => call.site.person(userid) ?? [])
    .filter(({ id, status }) => status !== 'deleted' && (!members || members.includes(id)));
  return assign.blind
    ? people.sort((one, other) => blindNumber(assign, one.id) - blindNumber(assign, other.id))
    : people.sort((one, other) => one.lastname.localeCompare(other.lastname));
}

/** The student whom a teacher means. */
export function requireStudent(
  call: Call,
  task: Task,
  { userid, isblind }: { userid: number; isblind?: boolean },
): Person {
  const isMeant = ({ id }: Person) => (isblind ? blindNumber(task.assign, id) : id) === userid;
  return !!isblind === task.assign.blind
    ? (studentsOf(call, task).find(isMeant) ?? refuse('invalidrecord'))
    : refuse('nopermissions');
}

export function groupsOf(call: OpenCall, { module }: Task, person: Person): number[] {
  return coursesOf(call.site)
    .groups.filter(({ courseid, members }) => {
      return courseid === module.course && members.includes(person.id);
    })
    .map(({ id }) => id);
}

/** The team of somebody: 0 is that of all who are in none; nothing when they have to be in exactly one. */
export function teamOf(call: OpenCall, task: Task, person: Person): number | undefined {
  const own = groupsOf(call, task, person);
  if (own.length === 1) {
    return own[0];
  }
  return task.assign.groupRequired ? undefined : 0;
}

/** Those of a team who still have to hand its work in, where each member has to. */
export function missingMembers(
  call: OpenCall<AssignData>,
  task: Task,
  submission: Submission,
): number[] {
  const { status, groupid, handedInBy = [] } = submission;
  return task.assign.everybodyHandsIn && status === 'draft'
    ? studentsOf(call, task)
        .filter((person) => teamOf(call, task, person) === groupid)
        .map(({ id }) => id)
        .filter((id) => !handedInBy.includes(id))
    : [];
}

/** All attempts of somebody, or of their team, the first one first. */
export function attemptsOf(call: OpenCall<AssignData>, task: Task, person: Person): Submission[] {
  const { assign } = task;
  const team = assign.team ? teamOf(call, task, person) : undefined;
  return call.data.submissions
    .filter(({ assignid }) => assignid === assign.id)
    .filter(({ userid, groupid }) =>
      assign.team ? team !== undefined && groupid === team : userid === person.id,
    )
    .sort((one, other) => one.attempt - other.attempt);
}

export function gradeOf(
  { data }: OpenCall<AssignData>,
  { assign }: Task,
  person: Person,
  attempt: number,
): AssignGrade | undefined {
  return data.grades.find(
    (grade) =>
      grade.assignid === assign.id && grade.userid === person.id && grade.attempt === attempt,
  );
}

/** What somebody may do with their work now. */
export function rightsOf(call: OpenCall<AssignData>, task: Task, person: Person) {
  const { assign, module } = task;
  const last = attemptsOf(call, task, person).at(-1);
  const extension = assign.extensions[person.id] ?? 0;
  const closes = assign.cutoff && Math.max(assign.cutoff, extension);
  const isOpen = call.now >= assign.opens && (!closes || call.now < closes);
  const hasTeam = !assign.team || teamOf(call, task, person) !== undefined;
  const locked = assign.locked.includes(person.id);
  const isHandedIn =
    assign.drafts && (last?.status === 'submitted' || !!last?.handedInBy?.includes(person.id));
  const canedit =
    enrolmentOf(call.site, person, module.course)?.role === 'student' &&
    assign.kinds.length > 0 &&
    isOpen &&
    hasTeam &&
    !locked &&
    !isHandedIn;
  return { canedit, cansubmit: canedit && assign.drafts && last?.status === 'draft', locked };
}
