import { refuse } from '../core/refusal.ts';

const formats = new Map<string, Intl.DateTimeFormat>();

/** The date and time in a time zone, as in "2026-03-05 09:30:00". */
function timeIn(seconds: number, timeZone: string): string {
  let format = formats.get(timeZone);
  try {
    format ??= new Intl.DateTimeFormat('sv', { timeZone, dateStyle: 'short', timeStyle: 'medium' });
  } catch {
    refuse('invalidparameter');
  }
  formats.set(timeZone, format);
  return format.format(seconds * 1000);
}

/** The day in which a time lies, as in "2026-03-05". */
export const dayIn = (seconds: number, timezone: string) => timeIn(seconds, timezone).slice(0, 10);

export const dayText = (year: number, month: number, day: number) =>
  new Date(Date.UTC(year, month - 1, day)).toISOString().slice(0, 10);

/** The same time of day, some days later: also when the clocks change between. */
export function addDays(seconds: number, days: number, timezone: string): number {
  const offsetAt = (time: number) =>
    Date.parse(`${timeIn(time, timezone).replace(' ', 'T')}Z`) / 1000 - time;
  const shifted = seconds + days * 86_400;
  return shifted + offsetAt(seconds) - offsetAt(shifted);
}
