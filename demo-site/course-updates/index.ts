import { moduleRecord } from '../courses/contents.ts';
import { coursesOf, requireCourse } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import type { Module } from '../courses/seed.ts';

/** Types of modules in which people write tell here when that was. */
export const otherUpdates: Record<
  string,
  (module: Module, call: Call) => { name: string; time: number }[]
> = {};

export default feature({
  name: 'course-updates',
  seed: () => ({}),

  functions: {
    core_course_get_updates: ({ courseid }, call) => {
      requireCourse(call, courseid);
      const { began, modules } = coursesOf(call.site);

      return modules
        .filter(({ course }) => course === courseid)
        .map((module) => ({ module, ...moduleRecord(module, call) }))
        .filter(({ uservisible }) => uservisible)
        .map(({ id, module, contentsinfo }) => ({
          cmid: id,
          updates: [
            { name: 'configuration', time: began },
            ...(contentsinfo ? [{ name: 'contentfiles', time: contentsinfo.lastmodified }] : []),
            ...(otherUpdates[module.modname]?.(module, call) ?? []),
          ],
        }));
    },
  },

  // Apps that don't find it take downloads as they are.
  since: { core_course_get_updates: '4.0' },
});
