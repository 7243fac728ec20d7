import {
  type AddonModLessonAnswer,
  type AddonModLessonPage,
  type AddonModLessonRules,
  type AddonModLessonStep,
  END_OF_LESSON,
  OUT_OF_LESSON,
} from '../../src/activities/lesson/lesson-rules.contract.ts';
import { html, Html } from '../core/html.ts';
import type { Text } from '../core/text.ts';

export interface Lesson extends Partial<Omit<AddonModLessonRules, 'pages'>> {
  id: number;
  /** By names that its jumps use. */
  pages: Record<string, Page>;
  timelimit?: number;
  retake?: boolean;
  canreview?: boolean;
  isOffline?: boolean;
  progressbar?: boolean;
  ongoing?: boolean;
  displaymenu?: boolean;
  /** Pages show in a box of this size. */
  slideshow?: [width: number, height: number];
  /** A sound that belongs to it: its notes, in Hz. */
  media?: { filename: string; notes: number[] };
  completiontimespent?: number;
  password?: string;
  timeopen?: number;
  timeclose?: number;
  /** The module to which people go on at the end. */
  nextModule?: number;
}

export interface Page {
  title: Text;
  /** Markup. */
  text: Text;
  type: AddonModLessonPage['type'];
  several?: boolean;
  pairs?: [text: Text, match: Text][];
  answers: Answer[];
  isNotInMenu?: boolean;
}

export interface Answer {
  text?: Text;
  /** None when absent: it is wrong, or no answer but a button. */
  score?: number;
  /** The name of a page, "next" or "same"; "end" and "out" of the lesson. */
  to: string;
  /** What the teacher says to it. */
  response?: Text;
}

export interface Retake {
  lesson: number;
  userid: number;
  number: number;
  starttime: number;
  endtime?: number;
  outoftime?: boolean;
  steps: AddonModLessonStep[];
}

/** A button of a content page. */
export const button = (text: Text, to = 'next'): Answer => ({ text, to });
export const right = (text: Text, response?: Text, to = 'next'): Answer => ({
  ...{ text, to, response },
  score: 1,
});
export const wrong = (text: Text, response?: Text, to = 'same'): Answer => ({ text, to, response });

/** The lesson as its rules take it, in one language. */
export function rulesOf(lesson: Lesson, say: (text: Text) => string): AddonModLessonRules {
  const { review = false, maxattempts = 0, minquestions = 0, feedback = true } = lesson;
  const names = Object.keys(lesson.pages);
  const idOf = (name: string) => lesson.id * 1000 + 10 * (names.indexOf(name) + 1);
  const pages = names.map((name, index): AddonModLessonPage => {
    const page = lesson.pages[name];
    const id = idOf(name);
    const places: Record<string, number> = {
      same: id,
      next: index < names.length - 1 ? idOf(names[index + 1]) : END_OF_LESSON,
      end: END_OF_LESSON,
      out: OUT_OF_LESSON,
    };
    const answers = page.answers.map(({ text = '', score = 0, to, response }, at) => ({
      id: id * 10 + at,
      answer: say(text),
      score,
      jumpto: places[to] ?? idOf(to),
      response: response && say(response),
    }));
    return {
      id,
      title: say(page.title),
      type: page.type,
      display: true,
      displayinmenublock: !page.isNotInMenu,
      pagecontent: contentOf(page, answers, say),
      several: page.several,
      pairs: page.pairs && pairsOf(id, page.pairs, say),
      answers,
    };
  });

  return { review, maxattempts, minquestions, feedback, pages };
}

const contentOf = (page: Page, answers: AddonModLessonAnswer[], say: (text: Text) => string) =>
  page.type === 'content'
    ? html`${new Html(say(page.text))}
        <form>
          ${answers.map(({ id, answer }) => html`<button value="${id}">${new Html(answer)}</button>`)}
        </form>`.text
    : say(page.text);

/** What belongs together has ids that don't tell so. They are the same in all languages. */
function pairsOf(pageid: number, pairs: [Text, Text][], say: (text: Text) => string) {
  const inEnglish = (text: Text) => (typeof text === 'string' ? text : text.en);
  const matches = [...new Set(pairs.map(([, match]) => inEnglish(match)))].sort();

  return pairs.map(([text, match], index) => ({
    id: pageid * 10 + index + 1,
    text: say(text),
    match: { id: pageid * 100 + matches.indexOf(inEnglish(match)) + 1, text: say(match) },
  }));
}
