/*
 * Turns the demo site's stored assignments, submissions and grades into the records that the
 * assign contract describes. Whatever people read passes through `say`, so a record holds plain
 * strings in place of the stored `Text`. A task and the call go into each exported function, which
 * looks up attempts, grades and rights through `data.ts` and leaves the shaping of work and
 * feedback to the helpers below. What differs between readers is decided here too: what a student
 * sees of an unreleased grade, and what blind marking hides.
 */
import type {
  AddonModAssignFeedback,
  AddonModAssignParticipant,
  AddonModAssignPlugin,
  AddonModAssignRecord,
  AddonModAssignStatus,
  AddonModAssignSubmission,
  AddonModAssignSummary,
} from '../../src/activities/assign/assign.contract.ts';
import { attachmentRecords } from '../core/attachments.ts';
import { contextOf } from '../core/contexts.ts';
import { type Person } from '../core/people.ts';
import { personRecord } from '../core/person-records.ts';
import { coursesOf, preparedAt, teaches } from '../courses/data.ts';
import type { Call } from '../feature.ts';
import { type OwnData, ownDataOf } from './plugins.ts';
import type { AssignGrade, Submission } from './seed.ts';
import {
  attemptsOf,
  blindNumber,
  gradeOf,
  groupsOf,
  missingMembers,
  rightsOf,
  studentsOf,
  teamOf,
  type AssignData,
  type Task,
} from './data.ts';

/**
 * Not part of an assignment's `feedbackKinds`: it is put in front of them wherever feedback is
 * listed. `assignRecord` and `feedbackRecord` both take the type from here, so that the announced
 * plugin and the one with the text match.
 */
export const comments = { type: 'comments', name: { en: 'Comments', id: 'Komentar' } };

/**
 * `...kind` carries limits such as `maxfiles` along, and `name` has to follow it to replace the
 * `Text` by a string. For a kind that isn't in `ownKinds`, `ownDataOf` gives undefined, and
 * spreading that adds nothing. The others get their blank data, as no submission is at hand.
 */
export function assignRecord(task: Task, call: Call<AssignData>): AddonModAssignRecord {
  const { assign, module } = task;
  const { say } = call;
  return {
    id: assign.id,
    cmid: module.id,
    course: module.course,
    name: say(module.name),
    introattachments: attachmentRecords(
      call.site,
      placeOf(task, 'intro', 0),
      assign.attachments.map(({ filename, text }) => ({
        filename,
        content: text,
        modified: preparedAt(call.site),
      })),
    ),
    activity: assign.instructions && say(assign.instructions),
    submissionattachments: false,
    allowsubmissionsfromdate: assign.opens,
    duedate: assign.due,
    cutoffdate: assign.cutoff,
    timelimit: assign.timelimit,
    maxattempts: assign.maxattempts,
    attemptreopenmethod: assign.reopen,
    teamsubmission: assign.team,
    preventsubmissionnotingroup: assign.groupRequired,
    requiresubmissionstatement: !!assign.statement,
    submissionstatement: say(assign.statement ?? ''),
    submissiondrafts: assign.drafts,
    blindmarking: assign.blind,
    revealidentities: false,
    markingworkflow: assign.workflow,
    submissionplugins: assign.kinds.map((kind) => ({
      ...kind,
      name: say(kind.name),
      ...ownDataOf(kind.type),
    })),
    feedbackplugins: [{ ...comments, name: say(comments.name) }, ...ownFeedback(task, call)],
    cangrade: teaches(call.site, call.user, module.course),
  };
}

/**
 * Relies on `attemptsOf` giving the oldest attempt first: the last one is the current one, the
 * rest become `previousattempts`. When the current one was reopened and has no visible grade, its
 * owner gets the feedback of the attempt before. In assignment 9, user 4 is at attempt 1, so the
 * 40 for attempt 0 is shown.
 */
export function statusRecord(
  task: Task,
  person: Person,
  call: Call<AssignData>,
): AddonModAssignStatus {
  const { assign } = task;
  const attempts = attemptsOf(call, task, person);
  const last = attempts.at(-1);
  // Without any attempt this asks for attempt 0, the number that a first grade carries, so
  // feedback for somebody who gave nothing can still be found.
  const grade = gradeOf(call, task, person, last?.attempt ?? 0);
  const isOwn = person === call.user;
  // What there is to learn from before the next attempt.
  const former =
    isOwn && last?.status === 'reopened'
      ? gradeOf(call, task, person, last.attempt - 1)
      : undefined;
  // Can be 0 for people in no group; `team || undefined` below then leaves the group out.
  const team = assign.team ? teamOf(call, task, person) : undefined;
  const { canedit, cansubmit, locked } = rightsOf(call, task, person);
  // With a workflow, people see their own grade only once it is released; others who ask see it in
  // any state. In assignment 11, user 5 sees the 70, but user 4 gets no feedback and the status
  // `notmarked` while the 88 is in review.
  const isSeen = grade && (!isOwn || !assign.workflow || grade.state === 'released');
  return {
    lastattempt: {
      submission: last && submissionRecord(last, task, call),
      submissiongroup: team || undefined,
      submissiongroupname: coursesOf(call.site).groups.find(({ id }) => id === team)?.name,
      submissiongroupmemberswhoneedtosubmit: last && missingMembers(call, task, last),
      usergroups: groupsOf(call, task, person),
      submissionsenabled: assign.kinds.length > 0,
      locked,
      extensionduedate: assign.extensions[person.id] ?? 0,
      gradingstatus: gradingStatus(task, isSeen ? grade : undefined),
      canedit: isOwn && canedit,
      cansubmit: isOwn && cansubmit,
      caneditowner: canedit,
    },
    previousattempts: attempts.slice(0, -1).map((submission) => ({
      attemptnumber: submission.attempt,
      submission: submissionRecord(submission, task, call),
    })),
    feedback: isSeen
      ? feedbackRecord(grade, task, call)
      : former && feedbackRecord(former, task, call),
  };
}

/**
 * Under blind marking the number replaces the whole person record, so neither name nor real id
 * goes out. Work needs grading when it is submitted and has no grade at least as late as its last
 * change: a grade from an hour ago covers work from six hours ago, but not a change made since. An
 * extension counts as granted as soon as the person has an entry, whatever its value.
 */
export function participantRecord(
  task: Task,
  person: Person,
  call: Call<AssignData>,
): AddonModAssignParticipant {
  const { assign } = task;
  const last = attemptsOf(call, task, person).at(-1);
  const grade = gradeOf(call, task, person, last?.attempt ?? 0);
  const team = assign.team ? teamOf(call, task, person) : undefined;
  return {
    ...(assign.blind ? { id: blindNumber(assign, person.id) } : personRecord(call.site, person)),
    status: last?.status ?? 'new',
    requiregrading: last?.status === 'submitted' && !(grade && grade.time >= last.modified),
    grantedextension: person.id in assign.extensions,
    gradingstatus: gradingStatus(task, grade),
    groupname: coursesOf(call.site).groups.find(({ id }) => id === team)?.name,
  };
}

/**
 * Counts people, not submissions. Those with `new` or `reopened` work appear only in the total.
 */
export function summaryRecord(
  task: Task,
  groupid: number,
  call: Call<AssignData>,
): AddonModAssignSummary {
  const people = studentsOf(call, task, groupid).map((person) =>
    participantRecord(task, person, call),
  );
  const count = (status: string) => people.filter((person) => person.status === status).length;
  return {
    participantcount: people.length,
    submissiondraftscount: count('draft'),
    submissionssubmittedcount: count('submitted'),
    submissionsneedgradingcount: people.filter(({ requiregrading }) => requiregrading).length,
    submissionsenabled: task.assign.kinds.length > 0,
  };
}

function gradingStatus({ assign }: Task, grade?: AssignGrade): string {
  if (assign.workflow) {
    // `||` and not `??`, because a grade without a state holds an empty string.
    return grade?.state || 'notmarked';
  }
  // A grade of 0 counts as graded; a mere comment, which has no number, doesn't.
  return grade?.grade === undefined ? 'notgraded' : 'graded';
}

function feedbackRecord(
  { grade, by, time, comment, own }: AssignGrade,
  task: Task,
  call: Call,
): AddonModAssignFeedback {
  const { scale, grade: highest = 0, advancedgrading } = task.module.grading ?? {};
  // Scale grades count from 1: with the scale in `seed.ts`, 3 picks the third entry, "Good",
  // trimmed of the space after the comma. Without a scale, or beyond its end, the number is
  // written out: 7.5 of 10 becomes "7.50 / 10.00".
  const value =
    grade === undefined
      ? undefined
      : (scale?.split(',')[grade - 1]?.trim() ?? `${grade.toFixed(2)} / ${highest.toFixed(2)}`);
  const table = `<div class="advancedgrade"><table><tr><td>Content</td><td>Good</td></tr></table></div>`;
  return {
    grade,
    grader: by,
    gradefordisplay: value && value + (advancedgrading ? table : ''),
    gradeddate: time,
    plugins: [
      { type: comments.type, name: call.say(comments.name), text: comment },
      ...ownFeedback(task, call, own),
    ],
  };
}

/**
 * `assignRecord` leaves out `own` and so gets blank data; `feedbackRecord` passes what was stored
 * with the grade.
 */
const ownFeedback = ({ assign }: Task, { say }: Call, own?: OwnData) =>
  (assign.feedbackKinds ?? []).map(({ type, name }) => ({
    type,
    name: say(name),
    ...ownDataOf(type, own),
  }));

function submissionRecord(
  submission: Submission,
  task: Task,
  call: Call<AssignData>,
): AddonModAssignSubmission {
  const { id, userid, attempt, modified, started, status, text, files, own } = submission;
  // Under blind marking the user id becomes 0 for everybody but the owner. Text and files are
  // added only to the plugin of their type, so an assignment without that kind doesn't send them
  // even if they are stored.
  return {
    id,
    userid: task.assign.blind && userid !== call.user.id ? 0 : userid,
    attemptnumber: attempt,
    timemodified: modified,
    timestarted: started,
    status,
    plugins: task.assign.kinds.map((kind): AddonModAssignPlugin => ({
      ...kind,
      name: call.say(kind.name),
      ...ownDataOf(kind.type, own),
      ...(kind.type === 'onlinetext' && { text }),
      ...(kind.type === 'file' && {
        files: attachmentRecords(call.site, placeOf(task, 'submission', id), files),
      }),
    })),
  };
}

/**
 * The module's context keeps assignments apart, and the item id keeps submissions apart within
 * one. Files of the introduction belong to no submission and use item 0.
 */
const placeOf = ({ module }: Task, area: string, itemid: number) => ({
  contextid: contextOf('module', module.id),
  component: 'mod_assign',
  area,
  itemid,
});
