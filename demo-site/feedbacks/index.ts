import { isDeepStrictEqual } from 'node:util';

import {
  type AddonModFeedbackAnswers,
  type AddonModFeedbackItem,
  answersThatCount,
  isQuestion,
  proceed,
} from '../../src/activities/feedback/feedback-rules.contract.ts';
import type { SiteParams } from '../../src/services/sites/protocol.contract.ts';
import { refuse } from '../core/refusal.ts';
import {
  meetCondition,
  noteView,
  requireParticipant,
  requireTeacher,
} from '../courses/activities.ts';
import { markup } from '../courses/contents.ts';
import { addModule, coursesOf, teachersOf } from '../courses/data.ts';
import { SPECIAL_CASES } from '../courses/special-cases.ts';
import { feature, type Call } from '../feature.ts';
import { notify } from '../notifications/data.ts';
import { captchaPage, requireProof } from './captcha.ts';
import { requireFeedback, type Data, type Place } from './places.ts';
import { numberOf, type Response } from './records.ts';
import { analyse, answersOf, completedOf, nonRespondentsOf, responseRecord } from './reports.ts';
import { feedbackModules, oddSection, seedFeedbacks, seedResponses } from './seed.ts';

const PER_PAGE = 20;

export default feature({
  name: 'feedbacks',

  seed: (site): Data => {
    const { sections } = coursesOf(site).courses.find(({ id }) => id === SPECIAL_CASES)!;
    feedbackModules(sections.push(oddSection) - 1).forEach((module) => addModule(site, module));
    const responses = seedResponses(site.now);
    const submitted = responses.flatMap(({ feedback, userid, completed }) =>
      userid && completed ? [{ feedback, userid }] : [],
    );
    return { feedbacks: seedFeedbacks(site.now), responses, submitted, proofs: [] };
  },

  functions: {
    mod_feedback_get_feedback: ({ cmid }, call) => {
      const { module, feedback, items } = requireFeedback(call, { cmid });
      return {
        id: feedback.id,
        coursemodule: cmid,
        course: module.course,
        name: call.say(module.name),
        autonumbering: !!feedback.autonumbering,
        multiplesubmit: !!feedback.isRepeatable,
        itemscount: asked(items).length,
      };
    },

    mod_feedback_view_feedback: ({ feedbackid }, call) =>
      noteView(call, requireFeedback(call, { instance: feedbackid }).module),

    mod_feedback_get_feedback_access_information: ({ feedbackid }, call) =>
      requireFeedback(call, { instance: feedbackid }).access,

    mod_feedback_get_items: ({ feedbackid }, call) => ({
      items: requireFeedback(call, { instance: feedbackid }).items,
    }),

    mod_feedback_get_unfinished_response: ({ feedbackid }, call) => {
      const open = findOpen(requireFeedback(call, { instance: feedbackid }), call);
      return open
        ? { responseid: open.key, answers: open.answers, page: open.page }
        : { answers: {}, page: 0 };
    },

    mod_feedback_process_page: processPage,

    mod_feedback_get_analysis: ({ feedbackid, groupid }, call) => {
      const place = requireFeedback(call, { instance: feedbackid });
      if (!place.access.canviewanalysis) {
        refuse('nopermissions');
      }
      const completed = completedOf(place, call, groupid);
      return {
        completedcount: completed.length,
        items: asked(place.items).map((item) => analyse(item, completed)),
      };
    },

    mod_feedback_get_responses: ({ feedbackid, groupid, page }, call) => {
      const place = requireFeedback(call, { instance: feedbackid });
      requireTeacher(call, place.module);
      const all = completedOf(place, call, groupid).map((response, index) =>
        responseRecord(response, index, call.site),
      );
      const { found, hasmore } = pageOf(all, page);
      return { total: all.length, responses: found, hasmore };
    },

    mod_feedback_get_response: ({ feedbackid, responseid }, call) => {
      const place = requireFeedback(call, { instance: feedbackid });
      requireTeacher(call, place.module);
      const all = completedOf(place, call, 0);
      const index = all.findIndex((response) => numberOf(response) === responseid);
      const response = all[index] ?? refuse('invalidrecord');
      return {
        ...responseRecord(response, index, call.site),
        answers: answersOf(place.items, response),
      };
    },

    mod_feedback_get_non_respondents: ({ feedbackid, groupid, page }, call) => {
      const place = requireFeedback(call, { instance: feedbackid });
      requireTeacher(call, place.module);
      if (place.feedback.isAnonymous) {
        refuse('nopermissions');
      }
      const all = nonRespondentsOf(place, call, groupid);
      const { found, hasmore } = pageOf(all, page);
      return { total: all.length, users: found, hasmore };
    },
  },

  pages: { '/login/captcha.php': captchaPage },
});

function pageOf<Entry>(all: Entry[], page: number): { found: Entry[]; hasmore: boolean } {
  const end = (page + 1) * PER_PAGE;

  return { found: all.slice(page * PER_PAGE, end), hasmore: all.length > end };
}

const asked = (items: AddonModFeedbackItem[]) =>
  items.filter((item) => isQuestion(item) && item.typ !== 'captcha');

const findOpen = ({ feedback }: Place, { data, user }: Call<Data>): Response | undefined =>
  data.responses.find(
    (response) =>
      response.feedback === feedback.id &&
      response.userid === user.id &&
      response.completed === undefined,
  );

function processPage(params: SiteParams<'mod_feedback_process_page'>, call: Call<Data>) {
  const { feedbackid, responseid: key, page, answers, goprevious } = params;
  const { data, user } = call;
  const place = requireFeedback(call, { instance: feedbackid });
  const { module, feedback, items, access } = place;
  const known = data.responses.find(
    (response) =>
      response.key === key && response.feedback === feedbackid && response.completed !== undefined,
  );
  if (known) {
    // The last page may come twice; others were answered on a device that didn't know of the end.
    return hasAnswers(known, answersThatCount(items, { ...known.answers, ...answers }))
      ? endOf(place, call)
      : refuse('responseover', finishedElsewhere);
  }
  requireParticipant(call, module);
  if (!access.cansubmit) {
    refuse('cannotsubmit', access.isopen ? alreadySubmitted : notOpen);
  }

  const open = findOpen(place, call);
  const response = open ?? { key, feedback: feedbackid, userid: user.id, answers: {}, page: 0 };
  requireProof(place, response, answers, call);
  const { completed, ...next } = proceed(items, response, { page, answers, goprevious });
  // Another device may have gone on with it.
  Object.assign(response, next, { key });
  if (!open) {
    data.responses.push(response);
  }
  if (!completed) {
    return { completed: false, jumpto: next.page };
  }

  response.answers = answersThatCount(items, next.answers);
  response.completed = feedback.isAnonymous ? 0 : call.now;
  data.submitted.push({ feedback: feedbackid, userid: user.id });
  if (feedback.isAnonymous) {
    delete response.userid;
  } else {
    tellTeachers(place, response, call);
  }
  meetCondition(call, module, 'submit');

  return endOf(place, call);
}

const endOf = ({ feedback, module }: Place, call: Call<Data>) => ({
  completed: true,
  completionpagecontents: feedback.afterwards && markup(feedback.afterwards, module.course, call),
  siteaftersubmit: feedback.next && call.site.url + feedback.next,
});

function tellTeachers({ module }: Place, response: Response, { site, user }: Call<Data>): void {
  for (const { id: to } of teachersOf(site, module.course)) {
    notify(site, {
      ...{ to, from: user.id, component: 'mod_feedback', name: 'submission' },
      subject: { en: 'Somebody has given their feedback', id: 'Ada umpan balik baru' },
      text: module.name,
      url: `/mod/feedback/show_entries.php?id=${module.id}&showcompleted=${numberOf(response)}`,
      courseid: module.course,
    });
  }
}

const hasAnswers = ({ answers }: Response, others: AddonModFeedbackAnswers) =>
  Object.entries(others).every(([id, answer]) => isDeepStrictEqual(answers[Number(id)], answer));

const finishedElsewhere = {
  en: 'You have finished this feedback on another device. These answers came too late for it.',
  id: 'Anda sudah menyelesaikan umpan balik ini di perangkat lain. Jawaban ini terlambat.',
};
const alreadySubmitted = {
  en: 'You have given your feedback already.',
  id: 'Anda sudah mengisi umpan balik ini.',
};
const notOpen = {
  en: 'This feedback takes no answers now.',
  id: 'Umpan balik ini sedang tidak menerima jawaban.',
};
