import type { CoreCourseCompletionCriterion } from '../../src/course/completion/completion.contract.ts';
import type { Person } from '../core/people.ts';
import { refuse } from '../core/refusal.ts';
import type { Text } from '../core/text.ts';
import { completionRecord } from '../courses/contents.ts';
import { coursesOf, enrolmentOf, requireCourse, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import { completionRules } from './seed.ts';

interface Data {
  /** Who has said that they are done with a course. */
  done: { courseid: number; userid: number; time: number }[];
}

export default feature({
  name: 'course-completion',
  seed: (): Data => ({ done: [] }),

  functions: {
    core_completion_get_course_completion_status: ({ courseid, userid }, call) => {
      const { site, user } = call;
      requireCourse(call, courseid);
      const person = site.person(userid) ?? refuse('invalidrecord');
      if (person !== user && !teaches(site, user, courseid)) {
        refuse('nopermissions');
      }
      const completions = criteria(call, courseid, person);
      const isAny = completionRules[courseid].any;
      const isDone = ({ complete }: CoreCourseCompletionCriterion) => complete;
      return {
        completed: isAny ? completions.some(isDone) : completions.every(isDone),
        aggregation: isAny ? 2 : 1,
        completions,
      };
    },

    core_completion_mark_course_self_completed: ({ courseid }, call) => {
      const { data, user, now } = call;
      requireCourse(call, courseid);
      const own = criteria(call, courseid, user).find(({ criterion }) => criterion === 'self');
      if (!own) {
        refuse('nopermissions');
      }
      if (!own.complete) {
        data.done.push({ courseid, userid: user.id, time: now });
      }
      return { status: true };
    },
  },
});

function criteria(
  call: Call<Data>,
  courseid: number,
  person: Person,
): CoreCourseCompletionCriterion[] {
  const { site, data, say } = call;
  const rules = completionRules[courseid];
  if (!rules || enrolmentOf(site, person, courseid)?.role !== 'student') {
    refuse('notenroled', {
      en: 'Nobody follows the progress of this person here.',
      id: 'Kemajuan orang ini tidak dicatat di sini.',
    });
  }
  const entry = (
    criterion: CoreCourseCompletionCriterion['criterion'],
    time: number | undefined,
    texts: { type: Text; criteria: Text; requirement: Text },
  ): CoreCourseCompletionCriterion => ({
    criterion,
    complete: !!time,
    timecompleted: time ?? 0,
    details: {
      type: say(texts.type),
      criteria: say(texts.criteria),
      requirement: say(texts.requirement),
      status: time ? say({ en: 'Marked by hand', id: 'Ditandai sendiri' }) : '',
    },
  });

  const activities = coursesOf(site)
    .modules.filter(({ id }) => rules.activities.includes(id))
    .map((module) => {
      const { state, timecompleted } = completionRecord(module, { ...call, user: person });
      return entry('activity', state ? timecompleted : undefined, {
        type: { en: 'Activity', id: 'Aktivitas' },
        criteria: module.name,
        requirement: { en: 'Mark it as done', id: 'Tandai selesai' },
      });
    });
  const own = data.done.find((mark) => mark.courseid === courseid && mark.userid === person.id);
  return [
    ...activities,
    entry('self', own?.time, {
      type: { en: 'Yourself', id: 'Diri sendiri' },
      criteria: { en: 'You say that you are done', id: 'Kamu menyatakan selesai' },
      requirement: {
        en: 'When you have seen everything that you wanted to see',
        id: 'Setelah melihat semua yang ingin kamu lihat',
      },
    }),
  ];
}
