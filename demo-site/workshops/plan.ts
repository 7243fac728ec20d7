/*
 * Works out the plan of a workshop: for each phase its name, the tasks of the caller and, for
 * teachers, a link to switch to it. planOf picks a set of tasks by the caller's rights, and those
 * sets are keyed by phase code so that they can be joined with phaseNames. Titles are kept in both
 * languages until planOf puts them through say. Nothing is stored; the state of a task is worked
 * out from the workshop, its submissions and its assessments on each call.
 */
import type {
  AddonModWorkshopPhase,
  AddonModWorkshopTask,
} from '../../src/activities/workshop/workshop.contract.ts';
import { WORKSHOP_PHASES } from '../../src/activities/workshop/workshop.contract.ts';
import type { Text } from '../core/text.ts';
import type { Call } from '../feature.ts';
import { type Place, rightsOf, studentsOf, type WorkshopData } from './data.ts';

const { setup, submission, assessment, evaluation, closed } = WORKSHOP_PHASES;

/**
 * Also the list of phases that exist: planOf and the phase page both go through it. Object.entries
 * gives whole-number keys in ascending order, whatever the order here.
 */
export const phaseNames: Record<number, Text> = {
  [setup]: { en: 'Setup', id: 'Persiapan' },
  [submission]: { en: 'Submissions', id: 'Pengumpulan' },
  [assessment]: { en: 'Assessments', id: 'Penilaian' },
  [evaluation]: { en: 'Evaluation', id: 'Evaluasi' },
  [closed]: { en: 'Closed', id: 'Selesai' },
};

/**
 * A task before translation, which is why title and details are replaced by texts in both
 * languages.
 */
type Task = Omit<AddonModWorkshopTask, 'title' | 'details'> & { title: Text; details?: Text };

/** What the caller has to do, phase by phase. */
export function planOf(place: Place, call: Call<WorkshopData>): AddonModWorkshopPhase[] {
  const { site, user, say } = call;
  // The right to publish submissions marks a teacher here. Somebody who may only view all
  // submissions gets a single hint in the evaluation phase.
  const { canpublishsubmissions: isTeacher, canviewallsubmissions } = rightsOf(call, place, user);
  const tasks = isTeacher
    ? teacherTasks(place, call)
    : canviewallsubmissions
      ? { [evaluation]: [info('Look at the assessments', 'Periksa penilaian yang ada')] }
      : studentTasks(place, call);

  // The keys come back as strings, so they are turned into numbers before they are compared with
  // the workshop's phase.
  return Object.entries(phaseNames).map(([key, title]) => {
    const code = Number(key);
    // The phase in the address only makes the page offer that one button; the switch itself
    // happens when it is pressed.
    const url = `${site.url}/mod/workshop/switchphase.php?id=${place.module.id}&phase=${code}`;

    // Phases without tasks get an empty list. The present phase has no switch action, and neither
    // has any phase for people who don't count as teachers.
    return {
      code,
      title: say(title),
      tasks: (tasks[code] ?? []).map((task: Task) => ({
        ...task,
        title: say(task.title),
        details: task.details && say(task.details),
      })),
      actions: isTeacher && code !== place.workshop.phase ? [{ type: 'switchphase', url }] : [],
    };
  });
}

const info = (en: string, id: string): Task => ({
  code: 'info',
  title: { en, id },
  completed: 'info',
});

/** Done; or failed once its phase is over. */
const stateOf = (isDone: boolean, isOver: boolean) => (isDone ? '1' : isOver ? '' : null);

/**
 * Tasks of somebody who takes part. Handing in, for example, is '1' once there is a submission,
 * null while there is none and the submission phase isn't over, and '' in later phases.
 */
function studentTasks(
  { workshop, submissions, assessments }: Place,
  { user }: Call,
): Record<number, Task[]> {
  const { phase } = workshop;
  const isMine = ({ userid }: { userid: number }) => userid === user.id;
  const own = assessments.filter(isMine);
  // An allocated assessment exists before it is written; modified tells the two apart.
  const written = own.filter(({ modified }) => modified).length;

  // Without any allocated assessment there is a hint instead of a task, as 0 of 0 would otherwise
  // count as done. With 2 of 3 written the task is null during the assessment phase and ''
  // afterwards.
  return {
    [setup]: [
      info('Your teacher prepares the workshop', 'Guru Anda sedang menyiapkan lokakarya ini'),
    ],
    [submission]: [
      {
        code: 'submit',
        title: { en: 'Hand in your work', id: 'Kumpulkan karya Anda' },
        completed: stateOf(submissions.some(isMine), phase > submission),
      },
    ],
    [assessment]: own.length
      ? [
          {
            code: 'assess',
            title: { en: 'Assess the work of others', id: 'Nilai karya teman' },
            details: {
              en: `${written} of ${own.length} are done`,
              id: `${written} dari ${own.length} sudah selesai`,
            },
            completed: stateOf(written === own.length, phase > assessment),
          },
        ]
      : [
          info(
            'Those who have handed in something assess each other',
            'Yang sudah mengumpulkan saling menilai',
          ),
        ],
    [evaluation]: [info('Wait for the grades', 'Tunggu nilainya')],
    [closed]: [info('Read what others have said', 'Baca pendapat teman-teman')],
  };
}

/**
 * Tasks of a teacher, with progress counted over the whole workshop instead of one person. Those
 * marked 'info' show a count or a hint and never become done or failed.
 */
function teacherTasks(place: Place, call: Call<WorkshopData>): Record<number, Task[]> {
  const { workshop, module, submissions, assessments } = place;
  const { phase } = workshop;
  const students = studentsOf(call, place).length;
  const written = assessments.filter(({ modified }) => modified).length;
  // Has no phase, so the page it opens offers all other phases, not just one.
  const link = `${call.site.url}/mod/workshop/switchphase.php?id=${module.id}`;

  // The grades task is done once the evaluation phase is past and can't fail. The conclusion has
  // no later phase to wait for, so it counts as failed as soon as the workshop is closed without
  // one.
  return {
    [setup]: [
      {
        code: 'instructauthors',
        title: { en: 'Say what to hand in', id: 'Jelaskan apa yang dikumpulkan' },
        completed: '1',
      },
      {
        code: 'editform',
        title: { en: 'Say what is judged', id: 'Tentukan apa yang dinilai' },
        completed: stateOf(workshop.aspects.length > 0, phase > setup),
      },
      {
        code: 'prepareexamples',
        title: { en: 'Prepare examples', id: 'Siapkan contoh' },
        completed: 'info',
      },
    ],
    [submission]: [
      {
        code: 'submissions',
        title: { en: 'Wait for the submissions', id: 'Tunggu karya yang dikumpulkan' },
        details: {
          en: `${submissions.length} of ${students} have handed in something`,
          id: `${submissions.length} dari ${students} sudah mengumpulkan`,
        },
        completed: 'info',
        link,
      },
    ],
    [assessment]: [
      {
        code: 'allocate',
        title: { en: 'Decide who assesses whom', id: 'Tentukan siapa menilai siapa' },
        completed: stateOf(assessments.length > 0, phase > assessment),
        link,
      },
      {
        code: 'assessments',
        title: { en: 'Wait for the assessments', id: 'Tunggu penilaiannya' },
        details: {
          en: `${written} of ${assessments.length} are done`,
          id: `${written} dari ${assessments.length} sudah selesai`,
        },
        completed: 'info',
      },
    ],
    [evaluation]: [
      {
        code: 'calculategrades',
        title: { en: 'Look at the grades', id: 'Periksa nilainya' },
        completed: stateOf(phase > evaluation, false),
      },
    ],
    [closed]: [
      {
        code: 'conclusion',
        title: { en: 'Say what you have learned together', id: 'Simpulkan pelajaran bersama' },
        completed: stateOf(!!workshop.conclusion, phase === closed),
      },
    ],
  };
}
