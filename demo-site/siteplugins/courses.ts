import type { DemoSite } from '../core/site.ts';
import { coursesOf, enrol } from '../courses/data.ts';
import type { Course } from '../courses/seed.ts';

/** The course in which plug-ins show what they can do. */
export const GARDEN = 38;

/** Its sections. */
export const gardenSections = { general: 0, growing: 1, learning: 2, broken: 3 };

const teacher = 3;
const students = [4, 5, 6];

/** Adds a course for `student`, `student2` and `student3`, which `teacher` teaches. */
export function addCourse(site: DemoSite, course: Course): void {
  const { courses, enrolments } = coursesOf(site);
  if (courses.some(({ id }) => id === course.id)) {
    throw new Error(`Course ${course.id} exists already.`);
  }
  courses.push(course);
  enrolments.push(
    enrol(course.id, teacher, 'teacher', site.now),
    ...students.map((userid) => enrol(course.id, userid, 'student', site.now)),
  );
}

/** The school garden. It is there once a plug-in has asked for it. */
export function gardenOf(site: DemoSite): Course {
  const find = () => coursesOf(site).courses.find(({ id }) => id === GARDEN);
  if (!find()) {
    addCourse(site, {
      id: GARDEN,
      categoryid: 3,
      shortname: 'KEBUN',
      fullname: { en: 'School garden', id: 'Kebun sekolah' },
      summary: {
        en: '<p>Six beds behind the laboratory. The school has written its own tools for them.</p>',
        id: '<p>Enam bedeng di belakang laboratorium. Sekolah membuat alatnya sendiri untuk itu.</p>',
      },
      format: 'topics',
      days: [-30, 150],
      sections: [
        { name: { en: 'General', id: 'Umum' } },
        { name: { en: 'Growing', id: 'Menanam' } },
        { name: { en: 'Learning', id: 'Belajar' } },
        { name: { en: 'Tools that are broken', id: 'Alat yang rusak' } },
      ],
    });
  }

  return find()!;
}
