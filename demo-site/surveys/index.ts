/*
 * Serves surveys to the app: reading one, noting a view and taking answers. Questions are fixed in
 * the seed, while answers are kept per site in `Data`. A module's `instance` is the id of its
 * survey, so `surveyid` from the app finds both. Submitting checks the activity, the participant,
 * an earlier answer and then the content before it stores anything.
 */
import { refuse, requireById } from '../core/refusal.ts';
import {
  meetCondition,
  noteView,
  requireActivity,
  requireParticipant,
} from '../courses/activities.ts';
import { addModule } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import type { Module } from '../courses/seed.ts';
import { surveyAnswers, surveyModules, surveys, type Survey, type SurveyQuestion } from './seed.ts';

interface Data {
  answers: { surveyid: number; userid: number; answers: Record<string, string> }[];
}

export default feature({
  name: 'surveys',

  seed: (site): Data => {
    // Cloned so that what one site changes doesn't reach the constants or another site.
    surveyModules.forEach((module) => addModule(site, structuredClone(module)));
    return { answers: structuredClone(surveyAnswers) };
  },

  functions: {
    mod_survey_get_survey: ({ cmid }, call) => {
      const { say } = call;
      const module = requireActivity(call, 'survey', { cmid });
      const { id, questions } = surveyOf(module);
      return {
        id,
        cmid,
        name: say(module.name),
        surveydone: hasAnswered(id, call),
        questions: questions.map((question) => ({
          id: question.id,
          parent: question.parent,
          type: question.type,
          text: say(question.text),
          intro: say(question.intro ?? ''),
          multi: membersOf(question, questions)
            .map((member) => member.id)
            .join(),
          options: say(question.options ?? ''),
          required: question.required,
        })),
      };
    },

    mod_survey_view_survey: ({ surveyid }, call) =>
      noteView(call, requireActivity(call, 'survey', { instance: surveyid })),

    mod_survey_submit_answers: ({ surveyid, answers }, call) => {
      const module = requireActivity(call, 'survey', { instance: surveyid });
      requireParticipant(call, module);
      if (hasAnswered(surveyid, call)) {
        refuse('alreadysubmitted', {
          en: 'You have answered this survey already.',
          id: 'Anda sudah mengisi survei ini.',
        });
      }
      // If a key comes twice, the last value counts.
      const given = Object.fromEntries(answers.map(({ key, value }) => [key, value]));
      const { questions } = surveyOf(module);
      if (questions.some((question) => !isAnswered(question, questions, given))) {
        refuse('invalidparameter');
      }
      call.data.answers.push({ surveyid, userid: call.user.id, answers: given });
      meetCondition(call, module, 'submit');
      return { status: true };
    },
  },
});

const surveyOf = ({ instance }: Module): Survey => requireById(surveys, instance);
const hasAnswered = (id: number, { data, user }: Call<Data>) =>
  data.answers.some(({ surveyid, userid }) => surveyid === id && userid === user.id);
const membersOf = ({ id }: SurveyQuestion, questions: SurveyQuestion[]) =>
  questions.filter(({ parent }) => parent === id);

/** Whether all that has to be answered is, with an option that exists. */
function isAnswered(
  question: SurveyQuestion,
  questions: SurveyQuestion[],
  given: Record<string, string>,
): boolean {
  const { id, type, required } = question;
  // No question has the id 0, so a `parent` of 0 finds no group.
  const group = questions.find((one) => one.id === question.parent);
  // A heading or a free text passes unless it is required and blank.
  if (membersOf(question, questions).length || (!group && type === 0)) {
    return !required || !!given[`q${id}`]?.trim();
  }
  // The group's type decides the fields: 1 wants `q11`, 2 wants `qP31`, and 3 wants both `q21` and
  // `qP21`.
  const keys = group ? [group.type !== 2 && `q${id}`, group.type !== 1 && `qP${id}`] : [`q${id}`];
  // Only the number of options matters here, so one language is enough as long as both have as
  // many.
  const options = String(
    typeof question.options === 'object' ? question.options.en : question.options,
  ).split(',');
  // Options count from 1: with five, "1" to "5" pass, and a missing field becomes NaN and fails.
  const isOption = (value: string) => Number(value) >= 1 && Number(value) <= options.length;

  // "0" stands for no choice, accepted just outside groups and when not required. Leaving the
  // field out fails even then.
  return keys.every(
    (key) => !key || isOption(given[key]) || (!group && !required && given[key] === '0'),
  );
}
