import { requireModule } from '../courses/contents.ts';
import { enrolmentOf } from '../courses/data.ts';
import type { Text } from '../core/text.ts';
import { feature } from '../feature.ts';

/** Grades that teachers have given. */
const grades: { cmid: number; person: number; grade: string; feedback: Text }[] = [
  {
    cmid: 805,
    person: 4,
    grade: '8.50',
    feedback: {
      en: '<p>Well done! Only <em>7 down</em> is spelled with two l.</p>',
      id: '<p>Bagus sekali! Hanya <em>7 menurun</em> ditulis dengan dua l.</p>',
    },
  },
];

export default feature({
  name: 'grades',
  seed: () => ({ grades: structuredClone(grades) }),

  functions: {
    core_grades_get_module_grades: ({ cmid }, call) => {
      const module = requireModule(call, ({ id }) => id === cmid);
      const maximum = module.grading?.grade;
      if (!maximum || enrolmentOf(call.site, call.user, module.course)?.role !== 'student') {
        return [];
      }
      const given = call.data.grades.find(
        (entry) => entry.cmid === cmid && entry.person === call.user.id,
      );

      return [
        {
          id: cmid,
          gradeitem: call.say(module.name),
          itemmodule: module.modname,
          grade: given?.grade ?? '-',
          weight: '100.00 %',
          range: `0&ndash;${maximum}`,
          percentage: given ? `${((Number(given.grade) / maximum) * 100).toFixed(2)} %` : '-',
          feedback: given ? call.say(given.feedback) : '-',
          contributiontocoursetotal: given ? '85.00 %' : '-',
        },
      ];
    },
  },
});
