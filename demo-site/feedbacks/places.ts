import type { AddonModFeedbackAccessInformation } from '../../src/activities/feedback/feedback.contract.ts';
import type { AddonModFeedbackItem } from '../../src/activities/feedback/feedback-rules.contract.ts';
import { requireById } from '../core/refusal.ts';
import { requireActivity } from '../courses/activities.ts';
import { markup } from '../courses/contents.ts';
import { coursesOf, enrolmentOf, teaches } from '../courses/data.ts';
import type { Module } from '../courses/seed.ts';
import type { Call } from '../feature.ts';
import { itemsOf, type Feedback, type Response } from './records.ts';

export interface Data {
  feedbacks: Feedback[];
  responses: Response[];
  /** Who has answered. For anonymous feedbacks, nothing else tells. */
  submitted: { feedback: number; userid: number }[];
  /** What people got who have proved that they are no program. */
  proofs: string[];
}

/** Everything that a call about one feedback needs. */
export interface Place {
  module: Module;
  feedback: Feedback;
  items: AddonModFeedbackItem[];
  access: AddonModFeedbackAccessInformation;
}

const CAPTCHA_KEY = 'river-school';

export function requireFeedback(
  call: Call<Data>,
  ids: { cmid?: number; instance?: number },
): Place {
  const module = requireActivity(call, 'feedback', ids);
  const feedback = requireById(call.data.feedbacks, module.instance);
  const items = itemsOf(feedback, (text) => markup(text, module.course, call), CAPTCHA_KEY);

  return { module, feedback, items, access: accessTo(feedback, module, call) };
}

/** The students whose answers the caller may see: those of a group, or with 0 of all that they see. */
export function peopleOf({ module }: Place, { site, user }: Call<Data>, groupid: number): number[] {
  const { enrolments, groups } = coursesOf(site);
  const students = enrolments
    .filter(({ courseid, role }) => courseid === module.course && role === 'student')
    .map(({ userid }) => userid);
  const seesAll = module.groups !== 'separate' || teaches(site, user, module.course);
  const seen = groups.filter(
    ({ id, courseid, members }) =>
      courseid === module.course &&
      (!groupid || id === groupid) &&
      (seesAll || members.includes(user.id)),
  );

  return seesAll && !groupid
    ? students
    : students.filter((id) => seen.some(({ members }) => members.includes(id)));
}

function accessTo(
  {
    id,
    items,
    isAnonymous,
    isRepeatable,
    isPublished,
    timeopen = 0,
    timeclose = Infinity,
  }: Feedback,
  { course }: Module,
  { site, user, data, now }: Call<Data>,
): AddonModFeedbackAccessInformation {
  const isTeacher = teaches(site, user, course);
  const isopen = now >= timeopen && now < timeclose;
  const cancomplete = enrolmentOf(site, user, course)?.role === 'student';
  const hasSubmitted = data.submitted.some(
    ({ feedback, userid }) => feedback === id && userid === user.id,
  );

  return {
    isempty: !items.length,
    isopen,
    isanonymous: !!isAnonymous,
    cancomplete,
    cansubmit: cancomplete && isopen && (!!isRepeatable || !hasSubmitted),
    canedititems: isTeacher,
    canviewreports: isTeacher,
    canviewanalysis: isTeacher || (!!isPublished && hasSubmitted),
  };
}
