import { fullName, type Person } from '../core/people.ts';
import { refuse, requireById } from '../core/refusal.ts';
import { ago, onEarlierDay } from '../core/school-time.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import type { Call } from '../feature.ts';
import { catalogue } from './catalogue.ts';
import { courses, groups, students, type Course, type Module, type Section } from './seed.ts';
import { SPECIAL_CASES } from './special-cases.ts';
import { modules } from './modules.ts';

/** The course that stands for the front page. Everybody takes part in it. */
export const siteHomeId = 1;

export const roles = {
  teacher: { roleid: 3, shortname: 'teacher', name: { en: 'Teacher', id: 'Guru' } },
  student: { roleid: 5, shortname: 'student', name: { en: 'Student', id: 'Siswa' } },
} satisfies Record<string, { roleid: number; shortname: string; name: Text }>;

export interface Enrolment {
  courseid: number;
  userid: number;
  role: keyof typeof roles;
  favourite: boolean;
  lastaccess: number;
}

interface CourseData {
  /** When the site began: courses and sections count their days from here. */
  began: number;
  courses: Course[];
  modules: Module[];
  enrolments: Enrolment[];
  /** Who has shown that they know a course's password for guests. */
  guests: { courseid: number; userid: number }[];
  groups: typeof groups;
  /** What people have ticked off, or a teacher for them. The last word on a module counts. */
  completed: Mark[];
  /** Which conditions of activities people have met: see `Condition`. */
  met: { cmid: number; userid: number; rule: string; time: number }[];
  /** When people have opened an activity for the last time. */
  opened: { cmid: number; userid: number; time: number }[];
}

export interface Mark {
  cmid: number;
  userid: number;
  time: number;
  state: 0 | 1;
  /** The teacher who has decided it. */
  by?: number;
}

/** A person whose list of courses has several pages. */
const takesPartInMany = 44;

const allCourses = [...courses, ...catalogue];

export const enrol = (
  courseid: number,
  userid: number,
  role: keyof typeof roles,
  now: number,
): Enrolment => ({
  courseid,
  userid,
  role,
  favourite: courseid === 2,
  lastaccess: ago(now, userid * 4_000),
});

/** What the feature "courses" keeps. Other features reach it through `coursesOf`. */
export const courseData = {
  name: 'courses',
  seed: (site: DemoSite): CourseData => ({
    began: site.now,
    courses: structuredClone(allCourses),
    modules: structuredClone(modules),
    enrolments: allCourses.flatMap(({ id, teachers = [3] }) => [
      ...teachers.map((userid) => enrol(id, userid, 'teacher', site.now)),
      ...(students[id] ?? []).map((userid) => ({
        ...enrol(id, userid, 'student', site.now),
        ...(!site.person(userid)?.lastaccess && { lastaccess: 0 }),
      })),
      ...(id >= 40 ? [enrol(id, takesPartInMany, 'student', site.now)] : []),
    ]),
    guests: [],
    groups: structuredClone(groups),
    completed: [100, 510, 511, 512].map((cmid) => ({
      cmid,
      userid: 4,
      time: onEarlierDay(site.now, 1),
      state: 1 as const,
    })),
    met: [],
    opened: [300, 120, 513].map((cmid, index) => ({
      cmid,
      userid: 4,
      time: onEarlierDay(site.now, index + 1),
    })),
  }),
};

export function coursesOf(site: DemoSite): CourseData {
  return site.dataOf(courseData);
}

/** When the teachers have put up what the courses begin with. */
export const preparedAt = (site: DemoSite) => onEarlierDay(coursesOf(site).began, 14);

/** Puts an activity into a course. Activities stand in the order of their ids. */
export function addModule(site: DemoSite, module: Module): void {
  const { modules } = coursesOf(site);
  const same = modules.find(
    ({ id, modname, instance }) =>
      id === module.id || (modname === module.modname && instance === module.instance),
  );
  if (same) {
    throw new Error(`Module ${module.id} (${module.modname} ${module.instance}) exists already.`);
  }
  modules.push(module);
  modules.sort((a, b) => a.id - b.id);
}

/**
 * Puts a feature's activities into their courses. Its odd ones get a section of their own at the end of "Special cases",
 * so that everything there stays in its place.
 */
export function addModules(site: DemoSite, modules: Module[], oddSection: Section): void {
  const { sections } = coursesOf(site).courses.find(({ id }) => id === SPECIAL_CASES)!;
  const section = sections.push(oddSection) - 1;
  for (const module of modules) {
    addModule(
      site,
      structuredClone(module.course === SPECIAL_CASES ? { ...module, section } : module),
    );
  }
}

/** Whether somebody sees and changes what only teachers may. */
export function teaches(site: DemoSite, person: Person, courseid: number): boolean {
  return !!person.admin || enrolmentOf(site, person, courseid)?.role === 'teacher';
}

export function enrolmentOf(
  site: DemoSite,
  person: Person,
  courseid: number,
): Enrolment | undefined {
  return coursesOf(site).enrolments.find(
    (entry) => entry.userid === person.id && entry.courseid === courseid,
  );
}

/** Whether somebody may look inside without taking part. */
export function isOpenToGuest(site: DemoSite, person: Person, course: Course): boolean {
  const way = course.joining?.find(({ type }) => type === 'guest');
  const knowsKey = () =>
    coursesOf(site).guests.some(
      ({ courseid, userid }) => courseid === course.id && userid === person.id,
    );
  return !!way && (!way.key || knowsKey());
}

/** The course, when the caller may look inside. */
export function requireCourse({ site, user }: Call, courseid: number): Course {
  const course = requireById(coursesOf(site).courses, courseid);
  const isOpen = courseid === siteHomeId || isOpenToGuest(site, user, course);
  if (!user.admin && !isOpen && !enrolmentOf(site, user, courseid)) {
    refuse('notenrolled');
  }
  if (course.hidden && !teaches(site, user, courseid)) {
    refuse('nopermissions');
  }
  return course;
}

/** Whether two people know each other from a course. */
export function shareCourse(site: DemoSite, one: Person, other: Person): boolean {
  const courseIds = (person: Person) =>
    coursesOf(site)
      .enrolments.filter(({ userid }) => userid === person.id)
      .map(({ courseid }) => courseid);
  return (
    one === other ||
    !!one.admin ||
    !!other.admin ||
    courseIds(one).some((id) => courseIds(other).includes(id))
  );
}

export function teachersOf(site: DemoSite, courseid: number): { id: number; fullname: string }[] {
  return coursesOf(site)
    .enrolments.filter((entry) => entry.courseid === courseid && entry.role === 'teacher')
    .map(({ userid }) => ({ id: userid, fullname: fullName(site.person(userid)!) }));
}
