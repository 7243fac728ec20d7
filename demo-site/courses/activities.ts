import { refuse } from '../core/refusal.ts';
import type { Call } from '../feature.ts';
import type { Module } from './seed.ts';
import { requireModule } from './contents.ts';
import { coursesOf, enrolmentOf, teaches } from './data.ts';

/** The activity of this type with this id, or with this own one (`instance`), when the caller may use it. */
export function requireActivity(
  call: Call,
  modname: string,
  { cmid, instance }: { cmid?: number; instance?: number },
): Module {
  return requireModule(
    call,
    (module) =>
      module.modname === modname && (cmid ? module.id === cmid : module.instance === instance),
  );
}

/** Refuses what only teachers of the activity's course may do. */
export function requireTeacher({ site, user }: Call, { course }: Module): void {
  if (!teaches(site, user, course)) {
    refuse('nopermissions');
  }
}

/** Refuses those who only look on: guests of the course, for example. */
export function requireParticipant({ site, user }: Call, { course }: Module): void {
  if (!enrolmentOf(site, user, course)) {
    refuse('notenrolled');
  }
}

/** Refuses work before an activity opens and after it has closed. Times are in seconds. */
export function requireOpen({ now }: Call, { opens = 0, closes = Infinity }): void {
  if (now < opens) {
    refuse('notopenyet', { en: 'This isn’t open yet.', id: 'Ini belum dibuka.' });
  }
  if (now >= closes) {
    refuse('closed', { en: 'This has closed.', id: 'Ini sudah ditutup.' });
  }
}

/** What answers tell of every activity. */
export const activityRecord = ({ instance: id, id: cmid, course, name }: Module, call: Call) => ({
  id,
  cmid,
  course,
  name: call.say(name),
});

/** Notes that the caller has opened the activity, and answers so. */
export function noteView(call: Call, module: Module): { status: boolean } {
  meetCondition(call, module, 'view');

  return { status: true };
}

/** Notes that the caller has met a condition of the activity, such as "view" or "submit"; or doesn't meet it any more. */
export function meetCondition(
  { site, user, now }: Call,
  { id: cmid }: Module,
  rule: string,
  isMet = true,
): void {
  const courses = coursesOf(site);
  if (rule === 'view') {
    courses.opened = courses.opened.filter(
      (entry) => entry.cmid !== cmid || entry.userid !== user.id,
    );
    courses.opened.unshift({ cmid, userid: user.id, time: now });
  }
  const isSame = (entry: { cmid: number; userid: number; rule: string }) =>
    entry.cmid === cmid && entry.userid === user.id && entry.rule === rule;
  if (!isMet) {
    courses.met = courses.met.filter((entry) => !isSame(entry));
  } else if (!courses.met.some(isSame)) {
    courses.met.push({ cmid, userid: user.id, rule, time: now });
  }
}
