import type {
  AddonModScormSiteTrack,
  AddonModScormSiteUserData,
} from '../../src/activities/scorm/scorm.contract.ts';
import { fullName, type Person } from '../core/people.ts';
import type { Package, Part } from './seed.ts';

/** One way of a person through a package. */
export interface Attempt {
  scormid: number;
  userid: number;
  num: number;
  key: string;
  /** In seconds. */
  begun: number;
  /** By the ids of the parts, then by element. */
  values: Record<number, Record<string, { value: string; time: number }>>;
}

/** Elements of which a part knows at its beginning what was stored. */
const KEPT =
  /^cmi\.(core\.(lesson_location|lesson_status|score\.\w+|total_time|exit)|suspend_data|comments|student_preference\.\w+)$/;

/** Takes values over, unless there are newer ones from elsewhere. */
export function store({ values }: Attempt, tracks: AddonModScormSiteTrack[], now: number): void {
  for (const { scoid, element, value, age } of tracks) {
    const time = now - age / 1000;
    const former = values[scoid]?.[element];
    if (!former || former.time <= time) {
      values[scoid] = { ...values[scoid], [element]: { value, time } };
    }
  }
}

/** The points of an attempt: those of its parts together, or on the average. */
export function gradeOf({ values }: Attempt): number | undefined {
  const scores = Object.values(values)
    .map((part) => part['cmi.core.score.raw']?.value)
    .filter((score) => score !== undefined && score !== '')
    .map(Number);

  return scores.length
    ? Math.round((10 * scores.reduce((sum, score) => sum + score, 0)) / scores.length) / 10
    : undefined;
}

/** What a part knows when it begins. */
export function userDataOf(
  { parts }: Package,
  attempt: Attempt | undefined,
  person: Person,
): AddonModScormSiteUserData[] {
  return parts.filter(({ launch }) => launch).map((part) => partData(part, attempt, person));
}

function partData(
  { id, masteryScore = '', launchData = '' }: Part,
  attempt: Attempt | undefined,
  person: Person,
): AddonModScormSiteUserData {
  const userdata = Object.fromEntries(
    Object.entries(attempt?.values[id] ?? {}).map(([element, { value }]) => [element, value]),
  );
  const kept = Object.entries(userdata).filter(([element]) => KEPT.test(element));
  const isNew = !userdata['cmi.core.lesson_status'];

  return {
    scoid: id,
    userdata,
    defaultdata: {
      'cmi.core.student_id': person.username,
      'cmi.core.student_name': fullName(person),
      'cmi.core.lesson_location': '',
      'cmi.core.lesson_status': '',
      'cmi.core.score.raw': '',
      'cmi.core.score.max': '',
      'cmi.core.score.min': '',
      'cmi.core.total_time': '00:00:00',
      'cmi.core.exit': '',
      'cmi.core.entry':
        userdata['cmi.core.exit'] === 'suspend' ? 'resume' : isNew ? 'ab-initio' : '',
      'cmi.suspend_data': '',
      'cmi.launch_data': launchData,
      'cmi.comments': '',
      'cmi.student_data.mastery_score': masteryScore,
      'cmi.student_data.max_time_allowed': '',
      'cmi.student_data.time_limit_action': '',
      'cmi.student_preference.audio': '0',
      'cmi.student_preference.language': '',
      'cmi.student_preference.speed': '0',
      'cmi.student_preference.text': '0',
      ...Object.fromEntries(kept),
    },
  };
}
