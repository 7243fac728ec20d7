import { calendarData } from '../calendar/data.ts';
import { tasksOf } from '../calendar/tasks.ts';
import { requireCourse } from '../courses/data.ts';
import { feature } from '../feature.ts';

// Activities put their dates into the calendar with this.
export { setActivityDate } from '../calendar/data.ts';

export default feature({
  ...calendarData,

  functions: {
    core_calendar_get_action_events_by_timesort: (wanted, call) => tasksOf(call, wanted),

    core_calendar_get_action_events_by_course: ({ courseid, ...wanted }, call) => {
      requireCourse(call, courseid);
      return tasksOf(call, wanted, courseid);
    },

    core_calendar_get_action_events_by_courses: ({ courseids, ...wanted }, call) => ({
      groupedbycourse: courseids.map((courseid) => {
        requireCourse(call, courseid);
        return { courseid, ...tasksOf(call, wanted, courseid) };
      }),
    }),
  },
});
