/*
 * The times of what a site begins with, so that it looks like a school by day at whatever hour it starts. They are in
 * seconds, and go by the time zone of this machine: that of whoever looks at the site.
 */

export const minute = 60;
export const hour = 60 * minute;
export const day = 24 * hour;

const MORNING = 7;
const EVENING = 21;

/** A time of day, that many days after today, or before it. */
export function timeOfDay(now: number, days: number, hours: number, minutes = 0): number {
  const date = new Date(now * 1000);
  date.setDate(date.getDate() + days);

  return date.setHours(hours, minutes, 0, 0) / 1000;
}

/** When something is due or closes: at the end of its day. */
export const dueIn = (now: number, days: number) => timeOfDay(now, days, 23, 59);

/** When something opens: in the morning of its day. */
export const opensIn = (now: number, days: number) => timeOfDay(now, days, MORNING);

/** When somebody began something on an earlier day: each day at another time, and two hours before the evening at the latest. */
export const onEarlierDay = (now: number, days: number) =>
  timeOfDay(now, -days, MORNING + 1, (days * 257) % (11 * 60));

/** When somebody did something about that long ago. The nights are left out, and what was earlier stays earlier. */
export function ago(now: number, seconds: number): number {
  const awake = (EVENING - MORNING) * hour;
  const awakeToday = Math.min(Math.max(now - opensIn(now, 0), 0), awake);
  const sinceMorning = awakeToday - Math.ceil((seconds * awake) / day);
  const days = Math.floor(sinceMorning / awake);

  return opensIn(now, days) + sinceMorning - days * awake;
}
