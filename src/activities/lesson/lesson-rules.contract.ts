/*
 * The rules of the game: which page comes next, whether an answer is right, and what somebody has reached. App and site
 * both follow them, so that a lesson goes the same way with and without a connection.
 *
 * A retake is the list of its steps. Everything else is worked out from them.
 */

/** Stands for a page where the lesson ends, or where people leave it and may come back. */
export const END_OF_LESSON = -9;
export const OUT_OF_LESSON = 0;

export type AddonModLessonPageType =
  'content' | 'shortanswer' | 'numerical' | 'multichoice' | 'matching' | 'essay';

/** What people can answer, or a button of a content page; with what follows from it. */
export interface AddonModLessonAnswer {
  id: number;
  /**
   * Markup. For short answers the text that is expected, where "*" stands for any text; for numbers one or a range ("3:5").
   * Essays and matching questions have no use for it: their answers only say what follows.
   */
  answer: string;
  /** Points; whoever gets some is right. For essays, as many as a teacher can give. */
  score: number;
  /** The page that comes next. */
  jumpto: number;
  /** What the teacher says to it; markup. */
  response?: string;
}

export interface AddonModLessonMatch {
  id: number;
  text: string;
}

/** A page with its solution. */
export interface AddonModLessonPage {
  id: number;
  title: string;
  type: AddonModLessonPageType;
  /** Whether people may go there by the lesson's menu, and whether it stands in there. */
  display: boolean;
  displayinmenublock: boolean;
  /** The page as the site shows it; markup. */
  pagecontent: string;
  /** Whether several answers can be chosen. All right ones have to be. */
  several?: boolean;
  /** What has to be matched: `text` is markup, `match` belongs to it. Several may have the same. */
  pairs?: { id: number; text: string; match: AddonModLessonMatch }[];
  answers: AddonModLessonAnswer[];
}

export interface AddonModLessonRules {
  /** Whether people may try again after a wrong answer. */
  review: boolean;
  /** How often a question can be answered in one retake; 0 for as often as one likes. */
  maxattempts: number;
  /** How many questions have to be answered for a full grade. */
  minquestions: number;
  /** Whether people are told if they were right where the teacher says nothing to their answer. */
  feedback: boolean;
  pages: AddonModLessonPage[];
}

/** What somebody gives on a page: answers by their ids, a text, or for each pair the id of what belongs to it. */
export interface AddonModLessonGiven {
  answerids?: number[];
  text?: string;
  matches?: Record<number, number>;
}

/** Somebody has left a page by an answer or a button. */
export interface AddonModLessonStep {
  /** Made up by who sends it. The same step never counts twice. */
  id: string;
  pageid: number;
  given: AddonModLessonGiven;
  /** By the site's clock, in seconds. It says in which order steps count: a device may bring its own later. */
  time: number;
  /** The points that a teacher has given to an essay. */
  score?: number;
}

/** What comes of a step. */
export interface AddonModLessonOutcome {
  newpageid: number;
  /** People go on at once: it was a button, or there is nothing to tell. */
  inmediatejump?: boolean;
  nodefaultresponse?: boolean;
  correctanswer?: boolean;
  noanswer?: boolean;
  isessayquestion?: boolean;
  /** The question can't be answered any more. */
  maxattemptsreached?: boolean;
  /** Nothing counts: somebody looks at a finished retake. */
  reviewmode?: boolean;
  /** What the teacher says to the answer; markup. */
  response?: string;
  /** What the person has with it. */
  standing?: AddonModLessonStanding;
}

export interface AddonModLessonStanding {
  /** How many questions were answered, and how many of them are right. */
  answered: number;
  correct: number;
  /** Points, of as many as these questions give. */
  earned: number;
  total: number;
  /** Essays that nobody has judged yet, with the points that they may still bring. */
  essays: number;
  essaypoints: number;
}

/** A page without its solution, as people see it. */
export interface AddonModLessonShownPage extends Pick<
  AddonModLessonPage,
  'id' | 'title' | 'type' | 'several'
> {
  /** What can be chosen, or has to be matched; markup. */
  options: { id: number; text: string }[];
  matches?: AddonModLessonMatch[];
}

/** A page ready to play. */
export interface AddonModLessonPageData {
  /** Where the person lands: at the end when there is no such page. */
  newpageid: number;
  page?: AddonModLessonShownPage;
  /** Markup; for content pages with their buttons: `<form><button value="12">Go on</button></form>`. */
  pagecontent: string;
  /** In percent. */
  progress: number;
  standing: AddonModLessonStanding;
  /** What the person has answered here before. */
  given?: AddonModLessonGiven;
}

/** What somebody has reached in a retake. */
export interface AddonModLessonResult extends AddonModLessonStanding {
  /** In percent; absent when the lesson asks nothing. */
  percent?: number;
  progress: number;
  /** In seconds. */
  timespent: number;
  outoftime: boolean;
}

export const isQuestion = (type: AddonModLessonPageType): boolean => type !== 'content';

/** The steps of a retake with more of them. One that is there already counts once. */
export const withSteps = (
  steps: AddonModLessonStep[],
  others: AddonModLessonStep[],
): AddonModLessonStep[] =>
  [...steps, ...others.filter(({ id }) => steps.every((step) => step.id !== id))].sort(
    (one, other) => one.time - other.time,
  );

/** What comes of a step after the former ones of the retake. */
export function judge(
  rules: AddonModLessonRules,
  former: AddonModLessonStep[],
  { pageid, given }: Pick<AddonModLessonStep, 'pageid' | 'given'>,
): AddonModLessonOutcome {
  const page = findPage(rules, pageid);
  if (!page) {
    // A teacher has taken it out meanwhile.
    return { newpageid: former.length ? whereToGoOn(rules, former) : firstPage(rules) };
  }
  if (!isQuestion(page.type)) {
    return { newpageid: findAnswer(page, given)?.jumpto ?? pageid, inmediatejump: true };
  }
  if (!isGiven(page.type, given)) {
    return { newpageid: pageid, noanswer: true };
  }

  const answer = findAnswer(page, given);
  const isEssay = page.type === 'essay';
  const correctanswer = !isEssay && !!answer && answer.score > 0;
  const tries = 1 + former.filter((step) => step.pageid === pageid).length;
  const last = rules.maxattempts || Infinity;
  const maxattemptsreached = tries > last || (tries === last && !correctanswer && !isEssay);
  const jump = answer?.jumpto ?? pageid;

  return {
    newpageid: jump === pageid && maxattemptsreached ? pageAfter(rules, page) : jump,
    nodefaultresponse: !rules.feedback && !answer?.response,
    correctanswer,
    isessayquestion: isEssay,
    maxattemptsreached,
    response: answer?.response,
    standing: standingOf(rules, [...former, { pageid, given }]),
  };
}

/** Whether people are offered to answer the question once more. */
export function canTryAgain(
  { review }: Pick<AddonModLessonRules, 'review'>,
  outcome: AddonModLessonOutcome,
): boolean {
  const { correctanswer, noanswer, isessayquestion, maxattemptsreached, reviewmode } = outcome;

  return (
    review &&
    !(correctanswer || noanswer || isessayquestion || maxattemptsreached || reviewmode) &&
    !outcome.inmediatejump &&
    !outcome.nodefaultresponse
  );
}

/** The page on which somebody who comes back goes on. */
export function whereToGoOn(rules: AddonModLessonRules, steps: AddonModLessonStep[]): number {
  const known = steps.filter(({ pageid }) => findPage(rules, pageid));
  const last = known.at(-1);
  if (!last) {
    return firstPage(rules);
  }
  const outcome = judge(rules, known.slice(0, -1), last);
  const isBack = canTryAgain(rules, outcome) || outcome.newpageid === OUT_OF_LESSON;

  return isBack ? last.pageid : outcome.newpageid;
}

/** What the answers are worth. Of several to one question, the last that was allowed counts. */
export function standingOf(
  rules: Pick<AddonModLessonRules, 'pages' | 'maxattempts'>,
  steps: Pick<AddonModLessonStep, 'pageid' | 'given' | 'score'>[],
): AddonModLessonStanding {
  const standing = { answered: 0, correct: 0, earned: 0, total: 0, essays: 0, essaypoints: 0 };
  for (const page of rules.pages) {
    const tries = steps.filter(({ pageid }) => pageid === page.id);
    const counting = tries.slice(0, rules.maxattempts || undefined).at(-1);
    if (!counting || !isQuestion(page.type)) {
      continue;
    }
    const most = Math.max(0, ...page.answers.map(({ score }) => score));
    const isWaiting = page.type === 'essay' && counting.score === undefined;
    const points = page.type === 'essay' ? counting.score : findAnswer(page, counting.given)?.score;
    standing.answered++;
    standing.correct += Number(!!points && points > 0);
    standing.earned += points ?? 0;
    standing.total += most;
    standing.essays += Number(isWaiting);
    standing.essaypoints += isWaiting ? most : 0;
  }

  return standing;
}

/** The grade in percent; nothing where there are no questions. Each that is missing for a full grade costs a point. */
export function gradeOf(
  { pages, minquestions }: Pick<AddonModLessonRules, 'pages' | 'minquestions'>,
  { answered, earned, total }: AddonModLessonStanding,
): number | undefined {
  if (!pages.some(({ type }) => isQuestion(type))) {
    return undefined;
  }
  const outOf = total + Math.max(0, minquestions - answered);

  return outOf ? Math.max(0, (earned / outOf) * 100) : 0;
}

/** How much of the lesson lies behind somebody who is on this page, in percent. Who skips pages has passed them. */
export function progressOf(
  { pages }: Pick<AddonModLessonRules, 'pages'>,
  steps: AddonModLessonStep[],
  pageid: number,
): number {
  if (pageid === END_OF_LESSON || !pages.length) {
    return 100;
  }
  const places = [pageid, ...steps.map((step) => step.pageid)].map((id) =>
    pages.findIndex((page) => page.id === id),
  );

  return Math.round((Math.max(0, ...places) / pages.length) * 100);
}

/** A page as somebody sees it after these steps. */
export function showPage(
  rules: AddonModLessonRules,
  steps: AddonModLessonStep[],
  pageid: number,
): AddonModLessonPageData {
  const page = findPage(rules, pageid);

  return {
    newpageid: page ? pageid : END_OF_LESSON,
    page: page && withoutSolution(page),
    pagecontent: page?.pagecontent ?? '',
    progress: progressOf(rules, steps, pageid),
    standing: standingOf(rules, steps),
    given: steps.findLast((step) => step.pageid === pageid)?.given,
  };
}

/** What somebody has reached with these steps. Times are in seconds. */
export function resultOf(
  rules: AddonModLessonRules,
  steps: AddonModLessonStep[],
  { starttime, endtime, outoftime }: { starttime: number; endtime: number; outoftime: boolean },
): AddonModLessonResult {
  const standing = standingOf(rules, steps);
  const place = outoftime ? whereToGoOn(rules, steps) : END_OF_LESSON;

  return {
    ...standing,
    percent: gradeOf(rules, standing),
    progress: progressOf(rules, steps, place),
    timespent: Math.max(0, Math.round(endtime - starttime)),
    outoftime,
  };
}

/** The page as people see it before they answer. */
function withoutSolution(page: AddonModLessonPage): AddonModLessonShownPage {
  const { id, title, type, several, pairs, answers } = page;
  const choices = answers.map(({ id, answer: text }) => ({ id, text }));
  const matches = new Map(pairs?.map(({ match }) => [match.id, match]));

  return {
    ...{ id, title, type, several },
    options:
      pairs?.map(({ id, text }) => ({ id, text })) ?? (type === 'multichoice' ? choices : []),
    matches: pairs && [...matches.values()].sort((one, other) => one.id - other.id),
  };
}

export const findPage = ({ pages }: Pick<AddonModLessonRules, 'pages'>, pageid: number) =>
  pages.find(({ id }) => id === pageid);

const firstPage = ({ pages }: AddonModLessonRules) => pages[0]?.id ?? END_OF_LESSON;
const pageAfter = ({ pages }: AddonModLessonRules, page: AddonModLessonPage) =>
  pages[pages.indexOf(page) + 1]?.id ?? END_OF_LESSON;

/** Whether somebody has answered at all. */
export function isGiven(type: AddonModLessonPageType, given: AddonModLessonGiven): boolean {
  switch (type) {
    case 'content':
    case 'multichoice':
      return !!given.answerids?.length;
    case 'matching':
      return Object.values(given.matches ?? {}).some((match) => !!match);
    default:
      return !!given.text?.replace(/<(?!img|audio|video)[^<>]*>|&nbsp;/g, '').trim();
  }
}

/** Which of the page's answers says what follows. */
function findAnswer(
  { type, several, pairs = [], answers }: AddonModLessonPage,
  { answerids = [], text = '', matches = {} }: AddonModLessonGiven,
): AddonModLessonAnswer | undefined {
  const isRight = ({ score }: AddonModLessonAnswer) => score > 0;
  switch (type) {
    case 'essay':
      return answers[0];
    case 'shortanswer':
      return answers.find(({ answer }) => isText(text, answer));
    case 'numerical':
      return answers.find(({ answer }) => isNumber(text, answer));
    case 'matching': {
      const isAllRight = pairs.every(({ id, match }) => matches[id] === match.id);
      return answers.find((answer) => isRight(answer) === isAllRight);
    }
    default: {
      const chosen = answers.filter(({ id }) => answerids.includes(id));
      if (!several) {
        return chosen[0];
      }
      const wrong = chosen.find((answer) => !isRight(answer));
      if (wrong || answers.filter(isRight).length === chosen.length) {
        return wrong ?? chosen[0];
      }
      // Some are missing: people go on like those who were wrong, but what is said to these isn't about them.
      const other = answers.find((answer) => !isRight(answer));
      return other && { ...other, response: undefined };
    }
  }
}

/** Whether somebody has written what was expected. Capital letters and spaces don't matter. */
function isText(given: string, expected: string): boolean {
  const plain = (text: string) => text.normalize('NFC').trim().replace(/\s+/g, ' ').toLowerCase();
  const [start, ...parts] = plain(expected).split('*');
  const text = plain(given);
  if (!parts.length) {
    return text === start;
  }
  const end = parts.pop()!;
  let at = start.length;
  for (const part of parts) {
    const found = text.indexOf(part, at);
    if (found < 0) {
      return false;
    }
    at = found + part.length;
  }

  return text.startsWith(start) && text.endsWith(end) && at + end.length <= text.length;
}

/** Whether it is the number, or in the range; with a comma or a point. */
function isNumber(given: string, expected: string): boolean {
  const toNumber = (text: string) => (text.trim() ? Number(text.trim().replace(',', '.')) : NaN);
  const [from, to = from] = expected.split(':').map(toNumber);
  const number = toNumber(given);

  return expected === '*' || (number >= from && number <= to);
}
