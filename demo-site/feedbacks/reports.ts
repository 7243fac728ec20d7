import type {
  AddonModFeedbackAnalysedItem,
  AddonModFeedbackNonRespondent,
  AddonModFeedbackResponse,
  AddonModFeedbackResponseDetails,
} from '../../src/activities/feedback/feedback.contract.ts';
import {
  type AddonModFeedbackAnswer,
  type AddonModFeedbackItem,
  isAsked,
  isQuestion,
} from '../../src/activities/feedback/feedback-rules.contract.ts';
import { personRecord } from '../core/person-records.ts';
import type { DemoSite } from '../core/site.ts';
import type { Call } from '../feature.ts';
import { peopleOf, type Data, type Place } from './places.ts';
import { numberOf, type Response } from './records.ts';

/** What the people of a group have completed. Anonymous responses belong to no group. */
export function completedOf(place: Place, call: Call<Data>, groupid: number): Response[] {
  const people = peopleOf(place, call, groupid);
  const completed = call.data.responses.filter(
    ({ feedback, userid, completed: time }) =>
      feedback === place.feedback.id &&
      time !== undefined &&
      (userid === undefined ? !groupid : people.includes(userid)),
  );

  return place.feedback.isAnonymous
    ? completed.sort((one, other) => numberOf(one) - numberOf(other))
    : completed.sort((one, other) => other.completed! - one.completed!);
}

export function analyse(
  item: AddonModFeedbackItem,
  responses: Response[],
): AddonModFeedbackAnalysedItem {
  const { id, typ, name, itemnumber, display, choices } = item;
  const given = responses
    .map(({ answers }) => answers[id])
    .filter((answer) => answer !== undefined);
  const summary = { id, typ, name, itemnumber, display, answered: given.length };
  if (typ === 'numeric') {
    const numbers = given.map(Number).sort((one, other) => one - other);
    const sum = numbers.reduce((total, number) => total + number, 0);
    const average = numbers.length ? Math.round((sum / numbers.length) * 100) / 100 : undefined;
    const counts = [...new Set(numbers)].map((number) => ({
      label: String(number),
      count: numbers.filter((other) => other === number).length,
    }));
    return { ...summary, average, counts };
  }
  if (choices) {
    const counts = choices.map(({ value, label }) => ({
      label,
      count: given.filter((answer) => [answer].flat().includes(value)).length,
    }));
    return { ...summary, counts };
  }

  return { ...summary, texts: given.map(String) };
}

export function responseRecord(
  response: Response,
  index: number,
  site: DemoSite,
): AddonModFeedbackResponse {
  const person = response.userid ? site.person(response.userid) : undefined;

  return {
    id: numberOf(response),
    number: index + 1,
    user: person && personRecord(site, person),
    timemodified: response.completed || undefined,
  };
}

export function answersOf(
  items: AddonModFeedbackItem[],
  { answers }: Response,
): AddonModFeedbackResponseDetails['answers'] {
  const textsOf = (
    { choices }: AddonModFeedbackItem,
    answer: AddonModFeedbackAnswer | undefined,
  ) =>
    choices
      ? choices.filter(({ value }) => [answer].flat().includes(value)).map(({ label }) => label)
      : answer === undefined
        ? []
        : [String(answer)];

  return items
    .filter((item) => isQuestion(item) && item.typ !== 'captcha' && isAsked(items, answers, item))
    .map((item) => ({
      id: item.id,
      name: item.name,
      itemnumber: item.itemnumber,
      given: textsOf(item, answers[item.id]),
      ismarkup: !!item.choices,
    }));
}

export function nonRespondentsOf(
  place: Place,
  call: Call<Data>,
  groupid: number,
): AddonModFeedbackNonRespondent[] {
  const { site, data } = call;
  const isOf = ({ feedback }: { feedback: number }) => feedback === place.feedback.id;

  return peopleOf(place, call, groupid)
    .filter((id) => !data.submitted.some((entry) => isOf(entry) && entry.userid === id))
    .map((id) => ({
      ...personRecord(site, site.person(id)!),
      started: data.responses.some((response) => isOf(response) && response.userid === id),
    }))
    .sort((one, other) => one.fullname.localeCompare(other.fullname));
}
