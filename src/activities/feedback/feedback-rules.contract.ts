/*
 * The rules of questionnaires: which questions somebody is asked, which page comes next, and when all is answered. App and
 * site both follow them, so that a feedback goes the same way with and without a connection.
 */

export type AddonModFeedbackItemType =
  'label' | 'textfield' | 'textarea' | 'numeric' | 'multichoice' | 'captcha' | 'pagebreak';

export interface AddonModFeedbackChoice {
  value: string;
  /** Markup. */
  label: string;
}

/** A question, a text between questions, or the place where the next page begins. */
export interface AddonModFeedbackItem {
  id: number;
  typ: AddonModFeedbackItemType;
  /** The question; markup. */
  name: string;
  /** Its number among the questions; 0 for what asks nothing. */
  itemnumber: number;
  required: boolean;
  /** The question on which it depends, and the answer that people have to give there. 0: everybody is asked. */
  dependitem: number;
  dependvalue: string;
  /** What a "label" shows; markup. */
  content?: string;
  /** How many characters a "textfield" takes. */
  length?: number;
  /** The bounds of a "numeric" answer. */
  rangefrom?: number;
  rangeto?: number;
  /** For "multichoice"; with check boxes, several can be chosen. */
  choices?: AddonModFeedbackChoice[];
  display?: 'dropdown' | 'radio' | 'checkboxes';
  /** The site's key at the service that tells people from programs. */
  captcha?: { recaptchapublickey: string };
}

/** A text, a number, the value of a choice, or those of several. An empty text is no answer. */
export type AddonModFeedbackAnswer = string | number | string[];

/** Answers by the ids of their questions. */
export type AddonModFeedbackAnswers = Record<number, AddonModFeedbackAnswer>;

/** What somebody has answered so far. */
export interface AddonModFeedbackProgress {
  answers: AddonModFeedbackAnswers;
  /** The page on which they go on; pages count from 0. */
  page: number;
  completed?: boolean;
}

/** Somebody leaves a page, to the next one or back to the one before. */
export interface AddonModFeedbackStep {
  page: number;
  /** One for each question of the page that was asked. */
  answers: AddonModFeedbackAnswers;
  goprevious: boolean;
}

export const isQuestion = ({ typ }: AddonModFeedbackItem): boolean =>
  typ !== 'label' && typ !== 'pagebreak';

export const isGiven = (answer: AddonModFeedbackAnswer | undefined): boolean =>
  typeof answer === 'number' || !!answer?.length;

/** The items of each page, without the breaks between them. */
export function pagesOf(items: AddonModFeedbackItem[]): AddonModFeedbackItem[][] {
  const pages: AddonModFeedbackItem[][] = [[]];
  for (const item of items) {
    if (item.typ === 'pagebreak') {
      pages.push([]);
    } else {
      pages.at(-1)!.push(item);
    }
  }

  return pages;
}

/** Whether somebody with these answers gets to see an item. It can depend on one that stands before it. */
export function isAsked(
  items: AddonModFeedbackItem[],
  answers: AddonModFeedbackAnswers,
  item: AddonModFeedbackItem,
): boolean {
  const decisive = items
    .slice(0, items.indexOf(item))
    .find(({ id }) => item.dependitem > 0 && id === item.dependitem);
  if (!decisive) {
    return true;
  }
  const given = [answers[decisive.id] ?? []].flat().map(String);

  return given.includes(item.dependvalue) && isAsked(items, answers, decisive);
}

/** What is wrong with an answer, if something is. */
export function faultOf(
  item: AddonModFeedbackItem,
  answer: AddonModFeedbackAnswer | undefined,
): 'missing' | 'invalid' | undefined {
  if (!isQuestion(item)) {
    return undefined;
  }
  if (!isGiven(answer)) {
    return item.required || item.typ === 'captcha' ? 'missing' : undefined;
  }

  return isValid(item, answer!) ? undefined : 'invalid';
}

/** The next page in a direction on which there is something for somebody with these answers. */
export function findPage(
  items: AddonModFeedbackItem[],
  answers: AddonModFeedbackAnswers,
  from: number,
  direction: 1 | -1,
): number | undefined {
  const pages = pagesOf(items);
  for (let page = from + direction; page >= 0 && page < pages.length; page += direction) {
    if (pages[page].some((item) => isAsked(items, answers, item))) {
      return page;
    }
  }

  return undefined;
}

/** How somebody stands once they have left a page. With a fault in it, they don't get on. */
export function proceed(
  items: AddonModFeedbackItem[],
  { answers: former }: Pick<AddonModFeedbackProgress, 'answers'>,
  { page, answers: given, goprevious }: AddonModFeedbackStep,
): AddonModFeedbackProgress {
  const pages = pagesOf(items);
  const ownIds = (pages[page] ?? []).filter(isQuestion).map(({ id }) => id);
  const own = ownIds.filter((id) => id in given).map((id) => [id, given[id]]);
  const answers = { ...former, ...Object.fromEntries(own) };
  const hasFault = (item: AddonModFeedbackItem) =>
    isAsked(items, answers, item) && !!faultOf(item, answers[item.id]);

  if (goprevious) {
    return { answers, page: findPage(items, answers, page, -1) ?? page };
  }
  if (pages[page]?.some(hasFault)) {
    return { answers, page };
  }
  const next = findPage(items, answers, page, 1);
  // Links lead to any page, so that those before may have been left out.
  const unfinished = next ?? pages.findIndex((others) => others.some(hasFault));

  return unfinished < 0 ? { answers, page, completed: true } : { answers, page: unfinished };
}

/** What counts in the end: not what somebody has answered on a way that they didn't take. */
export function answersThatCount(
  items: AddonModFeedbackItem[],
  answers: AddonModFeedbackAnswers,
): AddonModFeedbackAnswers {
  const counted = items.filter(
    (item) => item.typ !== 'captcha' && isGiven(answers[item.id]) && isAsked(items, answers, item),
  );

  return Object.fromEntries(counted.map(({ id }) => [id, answers[id]]));
}

function isValid(
  {
    typ,
    length = Infinity,
    rangefrom = -Infinity,
    rangeto = Infinity,
    choices = [],
    display,
  }: AddonModFeedbackItem,
  answer: AddonModFeedbackAnswer,
): boolean {
  const isChoice = (value: unknown) => choices.some((choice) => choice.value === value);
  switch (typ) {
    case 'numeric':
      return typeof answer === 'number' && answer >= rangefrom && answer <= rangeto;
    case 'multichoice':
      return Array.isArray(answer)
        ? display === 'checkboxes' && answer.every(isChoice)
        : display !== 'checkboxes' && isChoice(answer);
    default:
      return typeof answer === 'string' && answer.length <= length;
  }
}
