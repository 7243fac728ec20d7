import { ago, hour } from '../core/school-time.ts';
import { addModule, coursesOf, enrol } from '../courses/data.ts';
import { feature } from '../feature.ts';
import { firstAid, firstAidPage } from './first-aid.ts';
import { chemistry, english, longCourseModules } from './long-courses.ts';
import { SPECIAL_CASES, specialStudent, specialTeacher } from '../courses/special-cases.ts';
import { decidedByTeacher, stateModules, statesSection } from './states.ts';

const TEACHER = 3;
const STUDENT = 4;

/** Courses that are longer or odder than others. */
export default feature({
  name: 'course-samples',

  seed: (site) => {
    const { courses, enrolments, completed } = coursesOf(site);
    for (const course of [chemistry, english, firstAid]) {
      courses.push(structuredClone(course));
      enrolments.push(
        enrol(course.id, TEACHER, 'teacher', site.now),
        enrol(course.id, STUDENT, 'student', site.now),
      );
    }
    [...longCourseModules, firstAidPage].forEach((module) =>
      addModule(site, structuredClone(module)),
    );

    const { sections } = courses.find(({ id }) => id === SPECIAL_CASES)!;
    const section = sections.push(statesSection) - 1;
    for (const module of stateModules) {
      addModule(site, { ...module, course: SPECIAL_CASES, section, instance: module.id });
    }
    for (const cmid of decidedByTeacher) {
      completed.push({
        cmid,
        userid: specialStudent.id,
        time: ago(site.now, hour),
        state: 1,
        by: specialTeacher,
      });
    }

    return {};
  },

  functions: {},
});
