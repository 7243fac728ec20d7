/*
 * Answers the web service functions of the calendar and joins them with the seed into one feature.
 * The views hand recordsOf a condition on time; it then leaves out what the caller may not see and
 * builds the records. The timelines go through tasksOf instead, and changes go straight to their
 * own functions.
 */
import { allowedTypes, createEvent, deleteEvent, requireEvent, updateEvent } from './changes.ts';
import { calendarData } from './data.ts';
import { dayIn, dayText } from './dates.ts';
import { monthOf, recordsOf } from './month.ts';
import { eventRecord } from './records.ts';
import { tasksOf } from './tasks.ts';
import { requireCourse, teaches } from '../courses/data.ts';
import { feature } from '../feature.ts';

// Activities put their dates into the calendar with this.
export { setActivityDate } from './data.ts';

export default feature({
  ...calendarData,

  functions: {
    core_calendar_get_calendar_monthly_view: (wanted, call) => monthOf(wanted, call),

    core_calendar_get_calendar_day_view: ({ year, month, day, timezone }, call) => {
      const wanted = dayText(year, month, day);
      return {
        events: recordsOf(call, (start, end) => {
          // Days are compared as text, which works because year, month and day stand in this order
          // with leading zeros. An event from 21:00 to 03:00 belongs to both days.
          return dayIn(start, timezone) <= wanted && dayIn(end, timezone) >= wanted;
        }),
      };
    },

    core_calendar_get_events: ({ timestart, timeend }, call) => ({
      events: recordsOf(call, (start, end) => start < timeend && end >= timestart),
    }),

    core_calendar_get_event: ({ eventid }, call) => eventRecord(requireEvent(eventid, call), call),

    core_calendar_get_allowed_event_types: ({ courseid }, call) => ({
      allowedeventtypes: allowedTypes(courseid, call),
    }),

    core_calendar_get_access_information: ({ courseid }, { site, user }) => {
      const canManage = courseid ? teaches(site, user, courseid) : !!user.admin;
      return {
        canmanageentries: canManage,
        canmanagegroupentries: canManage,
        canmanageownentries: true,
      };
    },

    core_calendar_create_event: createEvent,
    core_calendar_update_event: updateEvent,
    core_calendar_delete_event: deleteEvent,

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
