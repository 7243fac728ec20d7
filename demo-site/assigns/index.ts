import { ago, dueIn, hour, minute } from '../core/school-time.ts';
import {
  attemptsOf,
  gradeOf,
  missingMembers,
  requireStudent,
  requireTask,
  rightsOf,
  studentsOf,
  teamOf,
  type AssignData,
  type Task,
} from './data.ts';
import { takeOwnData } from './plugins.ts';
import { assignRecord, participantRecord, statusRecord, summaryRecord } from './records.ts';
import { setActivityDate } from '../calendar/data.ts';
import { worksToGrade } from '../calendar/tasks.ts';
import { addComment, guardComments } from '../comments/index.ts';
import { idOfContext } from '../core/contexts.ts';
import { takeDrafts } from '../core/attachments.ts';
import type { Person } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import { requireNewest, versionTime } from '../core/versions.ts';
import { nextId } from '../core/written-items.ts';
import { meetCondition, noteView, requireTeacher } from '../courses/activities.ts';
import { addModule, coursesOf, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import { getGrade, setGrade } from '../grades/gradebook.ts';
import { seedAssigns, talk, type Submission } from './seed.ts';

const COMMENTS = 'assignsubmission_comments';

const isHandedIn = ({ status }: Submission) => status === 'submitted';

const assigns = feature({
  name: 'assigns',

  seed: (site): AssignData => {
    const { modules, ...data } = seedAssigns(site.now);
    modules.forEach((module) => addModule(site, module));
    coursesOf(site).groups.push(
      { id: 11, courseid: 3, name: 'Kompas', members: [4, 20, 21, 22] },
      { id: 12, courseid: 3, name: 'Tempo', members: [5, 23, 24, 60] },
    );
    for (const { id, due } of data.assigns.filter((assign) => assign.due)) {
      const { id: cmid } = modules.find(({ instance }) => instance === id)!;
      const task = { name: { en: 'Hand it in', id: 'Kumpulkan' } };
      setActivityDate(site, { cmid, kind: 'due', time: due, task });
      const grading = { name: { en: 'Grade', id: 'Nilai' } };
      setActivityDate(site, { cmid, kind: 'gradingdue', time: dueIn(due, 7), task: grading });
    }
    for (const { assignid, userid, modified: time } of data.submissions.filter(isHandedIn)) {
      const { id: cmid } = modules.find(({ instance }) => instance === assignid)!;
      coursesOf(site).met.push({ cmid, userid, rule: 'submit', time });
    }
    for (const { assignid, userid, grade = null, comment, state, by } of data.grades) {
      const { id: cmid } = modules.find(({ instance }) => instance === assignid)!;
      if (!state || state === 'released') {
        setGrade(site, { cmid, person: userid, grade, feedback: comment, by });
      }
    }
    // A teacher has closed it in the gradebook.
    getGrade(site, { cmid: 1011, person: 4 })!.locked = true;

    const { id: itemid } = data.submissions.find(({ assignid }) => assignid === 20)!;
    const place = {
      contextlevel: 'module',
      instanceid: 1019,
      component: COMMENTS,
      itemid,
      area: 'submission_comments',
    };
    talk.forEach((comment, index) =>
      addComment(site, place, { ...comment, time: ago(site.now, 2 * hour - 20 * minute * index) }),
    );

    return data;
  },

  functions: {
    mod_assign_get_assignment: ({ cmid }, call) => assignRecord(requireTask(call, { cmid }), call),

    mod_assign_get_submission_status: ({ assignid, userid, isblind, groupid = 0 }, call) => {
      const task = requireTask(call, { instance: assignid });
      const isTeacher = teaches(call.site, call.user, task.module.course);
      if (userid !== undefined && (isblind || userid !== call.user.id)) {
        requireTeacher(call, task.module);
        return statusRecord(task, requireStudent(call, task, { userid, isblind }), call);
      }
      return isTeacher
        ? { previousattempts: [], gradingsummary: summaryRecord(task, groupid, call) }
        : statusRecord(task, call.user, call);
    },

    mod_assign_list_participants: ({ assignid, groupid }, call) => {
      const task = requireTask(call, { instance: assignid });
      requireTeacher(call, task.module);
      return studentsOf(call, task, groupid).map((person) => participantRecord(task, person, call));
    },

    mod_assign_get_submissions: ({ assignid }, call) => {
      const task = requireTask(call, { instance: assignid });
      requireTeacher(call, task.module);
      return studentsOf(call, task).map((person) => ({
        id: participantRecord(task, person, call).id,
        status: statusRecord(task, person, call),
      }));
    },

    mod_assign_view_assign: ({ assignid }, call) =>
      noteView(call, requireTask(call, { instance: assignid }).module),

    mod_assign_start_submission: ({ assignid }, call) => {
      const task = requireTask(call, { instance: assignid });
      requireRight(call, task, 'canedit');
      if (!waitsForStart(call, task)) {
        refuse('invalidparameter');
      }
      currentSubmission(call, task).started = call.now;
      return { status: true };
    },

    mod_assign_save_submission: ({ assignid, plugindata, acceptstatement, ...base }, call) => {
      const task = requireTask(call, { instance: assignid });
      const { assign, module } = task;
      const { user, now } = call;
      requireRight(call, task, 'canedit');
      requireNewest(versionOf(attemptsOf(call, task, user).at(-1)), base, 'submissionchanged');
      if (waitsForStart(call, task)) {
        refuse('notstarted');
      }
      if (!assign.drafts) {
        requireStatement(task, acceptstatement);
      }
      const { onlinetext_editor: text, files_filemanager: draftid } = plugindata as {
        onlinetext_editor?: { text: string };
        files_filemanager?: number;
      };
      const most = assign.kinds.find(({ type }) => type === 'file')?.maxfiles ?? 0;
      const own = takeOwnData(assign.kinds, plugindata, attemptsOf(call, task, user).at(-1)?.own);
      const files = takeDrafts(call, draftid, most);
      Object.assign(currentSubmission(call, task), {
        own,
        ...(text && { text: text.text }),
        ...(draftid !== undefined && { files }),
        status: assign.drafts ? 'draft' : 'submitted',
        modified: versionTime(now, versionOf(currentSubmission(call, task))),
        editid: base.editid,
      });
      meetCondition(call, module, 'submit', !assign.drafts);
      return { status: true };
    },

    mod_assign_submit_for_grading: ({ assignid, acceptstatement, editid }, call) => {
      const task = requireTask(call, { instance: assignid });
      requireRight(call, task, 'cansubmit');
      requireStatement(task, acceptstatement);
      const submission = currentSubmission(call, task);
      submission.handedInBy = [...(submission.handedInBy ?? []), call.user.id];
      if (!missingMembers(call, task, submission).length) {
        Object.assign(submission, { status: 'submitted', modified: call.now, editid });
      }
      meetCondition(call, task.module, 'submit');
      return { status: true };
    },

    mod_assign_remove_submission: ({ assignid, ...base }, call) => {
      const task = requireTask(call, { instance: assignid });
      requireRight(call, task, 'canedit');
      const last = attemptsOf(call, task, call.user).at(-1) ?? refuse('invalidrecord');
      requireNewest(versionOf(last), base, 'submissionchanged');
      Object.assign(last, {
        status: 'new',
        text: undefined,
        own: undefined,
        files: [],
        handedInBy: [],
        modified: call.now,
      });
      meetCondition(call, task.module, 'submit', false);
      return { status: true };
    },

    mod_assign_save_grade: (given, call) => {
      const task = requireTask(call, { instance: given.assignid });
      requireTeacher(call, task.module);
      const person = requireStudent(call, task, given);
      requireNewest(
        toBase(gradeOf(call, task, person, Math.max(0, given.attemptnumber))),
        given,
        'gradechanged',
      );
      const { attemptnumber, workmodified = Infinity } = given;
      if ((attemptsOf(call, task, person).at(attemptnumber)?.modified ?? 0) > workmodified) {
        refuse('workchanged', {
          en: 'The work has been changed since you read it. Please look at it again.',
          id: 'Pekerjaan ini sudah diubah sejak Anda membacanya. Silakan lihat lagi.',
        });
      }
      const team = task.assign.team && given.applytoall ? teamOf(call, task, person) : undefined;
      const graded =
        team === undefined
          ? [person]
          : studentsOf(call, task).filter((other) => teamOf(call, task, other) === team);
      graded.forEach((each) => saveGrade(call, task, each, given));
      return { status: true };
    },
  },

  files: {
    mod_assign: ({ contextid, area, itemid, path, user }, call) => {
      const module = coursesOf(call.site).modules.find(
        ({ id }) => id === idOfContext('module', contextid),
      );
      const task = user && module && requireTask({ ...call, user }, { cmid: module.id });
      if (!task) {
        return undefined;
      }
      if (area === 'intro') {
        const file = task.assign.attachments.find(({ filename }) => filename === path);
        return file && { filename: path, content: file.text };
      }
      const submission = call.data.submissions.find(({ id }) => id === itemid);
      const isTheirs = submission && attemptsOf(call, task, user).includes(submission);
      return isTheirs || teaches(call.site, user, module.course)
        ? submission?.files.find(({ filename }) => filename === path)
        : refuse('nopermissions');
    },
  },

  since: { mod_assign_remove_submission: '4.0' },
});

export default assigns;

/** Only those who wrote something and those who grade it talk about it. */
guardComments(COMMENTS, ({ instanceid, itemid }, others) => {
  const call = { ...others, data: assigns.of(others.site) };
  const task = requireTask(call, { cmid: instanceid });
  const submission = call.data.submissions.find(({ id }) => id === itemid);
  const isTheirs = !!submission && attemptsOf(call, task, call.user).includes(submission);
  if (!isTheirs) {
    requireTeacher(call, task.module);
  }
});

worksToGrade.assign = ({ id: cmid }, others) => {
  const call = { ...others, data: assigns.of(others.site) };

  return summaryRecord(requireTask(call, { cmid }), 0, call).submissionsneedgradingcount;
};

type Given = Parameters<typeof requireNewest>[1] & {
  grade: number;
  attemptnumber: number;
  addattempt: boolean;
  workflowstate: string;
  outcomes: Record<string, number>;
  plugindata: Record<string, unknown>;
};

function saveGrade(call: Call<AssignData>, task: Task, person: Person, given: Given): void {
  const { site, user, now, data } = call;
  const { assign, module } = task;
  const { grade: value, outcomes, plugindata, addattempt, workflowstate, editid } = given;
  const attempts = attemptsOf(call, task, person);
  const attempt = Math.max(0, given.attemptnumber);
  const grade = value < 0 ? undefined : value;
  const cmid = module.id;
  const former = gradeOf(call, task, person, attempt);
  if (getGrade(site, { cmid, person: person.id })?.locked && grade !== former?.grade) {
    refuse('gradelocked', {
      en: 'This grade is locked in the gradebook.',
      id: 'Nilai ini terkunci di buku nilai.',
    });
  }
  const highest = module.grading?.scale?.split(',').length ?? module.grading?.grade ?? 0;
  if (grade !== undefined && grade > highest) {
    refuse('invalidgrade', {
      en: `Please choose a grade from 0 to ${highest}.`,
      id: `Pilih nilai dari 0 sampai ${highest}.`,
    });
  }
  const own = takeOwnData(assign.feedbackKinds ?? [], plugindata, former?.own);
  const editor = plugindata['assignfeedbackcomments_editor'] as { text: string } | undefined;
  const comment = editor?.text ?? former?.comment ?? '';
  const state = workflowstate === 'notmarked' ? 'inmarking' : workflowstate;
  if (!assign.workflow || state === 'released') {
    setGrade(site, {
      cmid,
      person: person.id,
      grade: grade ?? null,
      feedback: comment,
      by: user.id,
    });
  }
  for (const [itemnumber, chosen] of Object.entries(outcomes)) {
    setGrade(site, {
      cmid,
      person: person.id,
      itemnumber: Number(itemnumber),
      grade: chosen || null,
      by: user.id,
    });
  }
  data.grades = data.grades.filter((other) => other !== former);
  data.grades.push({
    assignid: assign.id,
    userid: person.id,
    attempt,
    grade,
    by: user.id,
    time: versionTime(now, toBase(former)),
    editid,
    comment,
    own,
    state,
  });
  const isLast = attempts.length <= attempt + 1;
  if (addattempt && isLast && (assign.maxattempts < 0 || attempts.length < assign.maxattempts)) {
    addSubmission(call, task, person, { attempt: attempts.length, status: 'reopened' });
  }
}

function requireRight(call: Call<AssignData>, task: Task, right: 'canedit' | 'cansubmit'): void {
  if (!rightsOf(call, task, call.user)[right]) {
    refuse('submissionsclosed', {
      en: 'Your work can’t be changed any more.',
      id: 'Pekerjaanmu tidak bisa diubah lagi.',
    });
  }
}

function requireStatement({ assign }: Task, isAccepted: boolean): void {
  if (assign.statement && !isAccepted) {
    refuse('statementneeded', {
      en: 'Please accept the statement first.',
      id: 'Setujui dulu pernyataannya.',
    });
  }
}

/** Nobody has written anything yet in a new one. */
const versionOf = (submission?: Submission) =>
  submission?.status === 'new' ? undefined : submission;

const toBase = (grade?: { time: number; editid?: string }) =>
  grade && { modified: grade.time, editid: grade.editid };

/** Whether the time of the attempt has to run before anything is written. What is older than the limit needs none. */
function waitsForStart(call: Call<AssignData>, task: Task): boolean {
  const { started, status = 'new' } = attemptsOf(call, task, call.user).at(-1) ?? {};

  return !!task.assign.timelimit && !started && (status === 'new' || status === 'reopened');
}

/** The attempt that the caller works on. */
function currentSubmission(call: Call<AssignData>, task: Task): Submission {
  const last = attemptsOf(call, task, call.user).at(-1);
  return last ?? addSubmission(call, task, call.user, { attempt: 0, status: 'new' });
}

function addSubmission(
  call: Call<AssignData>,
  task: Task,
  person: Person,
  start: Pick<Submission, 'attempt' | 'status'>,
): Submission {
  const { data, now } = call;
  const { assign } = task;
  const submission: Submission = {
    id: nextId(data.submissions),
    assignid: assign.id,
    userid: assign.team ? 0 : person.id,
    ...(assign.team && { groupid: teamOf(call, task, person) }),
    modified: now,
    files: [],
    ...start,
  };
  data.submissions.push(submission);
  return submission;
}
