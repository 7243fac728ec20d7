/*
 * Serves choice activities: reading one with its counts and results, noting a view, and answering.
 * The seed hands the activities to the site and keeps choices and answers as this feature's own
 * data. Every call first finds the activity, and the reading and answering calls then find the
 * choice by the activity's instance. Answering runs through its checks before it changes anything,
 * then replaces the person's former answer and notes the time in changes, which outlives the
 * answer when it is taken back.
 */
import type { AddonModChoiceResult } from '../../src/activities/choice/choice.contract.ts';
import { fullName } from '../core/people.ts';
import { pictureUrl } from '../core/pictures.ts';
import { refuse, requireById } from '../core/refusal.ts';
import {
  meetCondition,
  noteView,
  requireActivity,
  requireOpen,
  requireParticipant,
} from '../courses/activities.ts';
import { addModule, teaches } from '../courses/data.ts';
import { feature, type Call } from '../feature.ts';
import type { Module } from '../courses/seed.ts';
import { seedChoices, type Choice, type ChoiceAnswer } from './seed.ts';

interface Data {
  choices: Choice[];
  answers: ChoiceAnswer[];
  /** When each person has last chosen something or removed it. */
  changes: { choiceid: number; userid: number; time: number }[];
}

export default feature({
  name: 'choices',

  seed: (site): Data => {
    // Seeded answers get no entry in changes, so a person's first own change is never overtaken.
    const { modules, ...data } = seedChoices(site.now);
    modules.forEach((module) => addModule(site, module));

    return { ...data, changes: [] };
  },

  functions: {
    mod_choice_get_choice: ({ cmid }, call) => {
      const module = requireActivity(call, 'choice', { cmid });
      const choice = choiceOf(module, call);
      const { id, allowmultiple, allowupdate, publish, showavailable, showresults } = choice;
      // Limits a vote to the caller's own, which is what ticks an option as checked.
      const isOwn = ({ userid }: ChoiceAnswer) => userid === call.user.id;
      return {
        id,
        cmid,
        name: call.say(module.name),
        allowmultiple,
        allowupdate,
        limitanswers: choice.options.some(({ max }) => max !== undefined),
        showavailable,
        publish,
        showresults,
        timeopen: choice.timeopen,
        timeclose: choice.timeclose,
        options: choice.options.map((option) => ({
          id: option.id,
          text: call.say(option.text),
          countanswers: votesFor(option.id, call).length,
          maxanswers: option.max ?? 0,
          checked: votesFor(option.id, call).some(isOwn),
        })),
        results: seesResults(choice, module, call) ? resultsOf(choice, call) : undefined,
      };
    },

    mod_choice_view_choice: ({ choiceid }, call) =>
      noteView(call, requireActivity(call, 'choice', { instance: choiceid })),

    mod_choice_answer_choice: ({ choiceid, optionids, time }, call) => {
      const module = requireActivity(call, 'choice', { instance: choiceid });
      const { options, allowmultiple, allowupdate, timeopen, timeclose } = choiceOf(module, call);
      requireParticipant(call, module);
      requireOpen(call, { opens: timeopen, closes: timeclose });
      const { data, user } = call;
      // Looked up in changes and not in answers, because somebody who took their answer back has
      // no answer left but still a time to compare with.
      const last = data.changes.find((one) => one.choiceid === choiceid && one.userid === user.id);
      // Devices may be ahead.
      const changed = Math.min(time ?? Infinity, call.now);
      // Comes before the refusals below, so a late answer ends quietly as overtaken even where
      // changing is not allowed. An equal time is not late and goes through.
      if (last && changed < last.time) {
        return { status: true, overtaken: true };
      }
      const former = ownAnswer(choiceid, call);
      // Stops removal as well as change, since an empty optionids also gets here.
      if (former && !allowupdate) {
        refuse('nopermissions');
      }
      const wanted = options.filter(({ id }) => optionids.includes(id));
      // An unknown id or one sent twice makes the lengths differ: [10, 10] finds one option for
      // two ids. An empty list passes, as 0 equals 0, and means removal.
      if (wanted.length !== optionids.length || (wanted.length > 1 && !allowmultiple)) {
        refuse('invalidparameter');
      }
      // Somebody who already holds a place keeps it: with max 2 and two votes, one of them their
      // own, they can send the same option again.
      const isFull = ({ id, max = Infinity }: Choice['options'][number]) =>
        !former?.optionids.includes(id) && votesFor(id, call).length >= max;
      if (wanted.some(isFull)) {
        refuse('choicefull', {
          en: 'Others were faster: that option is full.',
          id: 'Orang lain lebih cepat: pilihan itu sudah penuh.',
        });
      }
      // Keeps at most one change for a person and choice, the latest.
      data.changes = data.changes.filter((change) => change !== last);
      data.changes.push({ choiceid, userid: user.id, time: changed });
      data.answers = data.answers.filter((answer) => answer !== former);
      if (optionids.length) {
        data.answers.push({ choiceid, userid: user.id, optionids });
      }
      // Passes false when the answer was taken back, so the condition follows the present state
      // and not the first submission.
      meetCondition(call, module, 'submit', optionids.length > 0);
      return { status: true };
    },
  },
});

function choiceOf({ instance }: Module, { data }: Call<Data>): Choice {
  return requireById(data.choices, instance);
}

/**
 * Teachers of the course see results whatever the setting. With 'afterclose' and no timeclose the
 * limit is Infinity, so others never see them.
 */
function seesResults({ id, showresults, timeclose }: Choice, module: Module, call: Call<Data>) {
  return (
    teaches(call.site, call.user, module.course) ||
    showresults === 'always' ||
    (showresults === 'afteranswer' && !!ownAnswer(id, call)) ||
    (showresults === 'afterclose' && call.now >= (timeclose ?? Infinity))
  );
}

/**
 * Percentages are shares of the people who answered, to one decimal: 2 of 3 gives 667 / 10 = 66.7.
 * Where several options are allowed they can add up to more than 100: the seeded second choice has
 * five people and 60, 20 and 40. Nobody answering gives 0 instead of a division by zero.
 */
function resultsOf(choice: Choice, call: Call<Data>): AddonModChoiceResult[] {
  const all = call.data.answers.filter(({ choiceid }) => choiceid === choice.id).length;
  return choice.options.map(({ id, text, max }) => {
    const votes = votesFor(id, call);
    return {
      id,
      text: call.say(text),
      maxanswer: max ?? 0,
      numberofuser: votes.length,
      percentageamountfixed: all ? Math.round((1000 * votes.length) / all) / 10 : 0,
      userresponses: choice.publish ? votes.map(({ userid }) => voter(userid, call)) : [],
    };
  });
}

function voter(userid: number, { site }: Call<Data>): AddonModChoiceResult['userresponses'][0] {
  const person = site.person(userid)!;
  return { userid, fullname: fullName(person), profileimageurl: pictureUrl(site, person) };
}

const ownAnswer = (id: number, { data, user }: Call<Data>) =>
  data.answers.find(({ choiceid, userid }) => choiceid === id && userid === user.id);
/**
 * Needs no choice id, because the seed gives options ids that differ between choices.
 */
const votesFor = (optionid: number, { data }: Call<Data>) =>
  data.answers.filter(({ optionids }) => optionids.includes(optionid));
