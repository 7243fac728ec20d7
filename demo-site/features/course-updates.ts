import { moduleRecord } from '../courses/contents.ts';
import { coursesOf, requireCourse } from '../courses/data.ts';
import { feature } from '../feature.ts';

export default feature({
  name: 'course-updates',
  seed: () => ({}),

  functions: {
    core_course_get_updates: ({ courseid }, call) => {
      requireCourse(call, courseid);
      const { began, modules } = coursesOf(call.site);

      return modules
        .filter(({ course }) => course === courseid)
        .map((module) => moduleRecord(module, call))
        .filter(({ uservisible }) => uservisible)
        .map(({ id, contentsinfo }) => ({
          cmid: id,
          updates: [
            { name: 'configuration', time: began },
            ...(contentsinfo ? [{ name: 'contentfiles', time: contentsinfo.lastmodified }] : []),
          ],
        }));
    },
  },

  // Apps that don't find it take downloads as they are.
  since: { core_course_get_updates: '4.0' },
});
