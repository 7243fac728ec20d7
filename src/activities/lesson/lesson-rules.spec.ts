import {
  type AddonModLessonAnswer,
  type AddonModLessonGiven,
  type AddonModLessonPage,
  type AddonModLessonRules,
  type AddonModLessonStep,
  canTryAgain,
  END_OF_LESSON,
  gradeOf,
  judge,
  OUT_OF_LESSON,
  progressOf,
  resultOf,
  showPage,
  standingOf,
  whereToGoOn,
  withSteps,
} from './lesson-rules.contract';

const answer = (id: number, text: string, score: number, jumpto: number): AddonModLessonAnswer => ({
  ...{ id, answer: text, score, jumpto },
  response: `response ${id}`,
});
const page = (id: number, fields: Partial<AddonModLessonPage>): AddonModLessonPage => ({
  id,
  title: `Page ${id}`,
  type: 'multichoice',
  display: true,
  displayinmenublock: true,
  pagecontent: '',
  answers: [answer(id * 10, 'right', 1, id + 1), answer(id * 10 + 1, 'wrong', 0, id)],
  ...fields,
});

const pairs = [
  { id: 61, text: 'Spring', match: { id: 602, text: 'clear' } },
  { id: 62, text: 'Mouth', match: { id: 601, text: 'brown' } },
];
const pages = [
  page(1, {
    type: 'content',
    answers: [answer(10, 'On', 0, 2), answer(11, 'To the end', 0, END_OF_LESSON)],
  }),
  page(2, {}),
  page(3, {
    several: true,
    answers: [
      answer(30, 'a', 1, 4),
      answer(31, 'b', 1, 4),
      answer(32, 'c', 0, 3),
      answer(33, 'd', 0, 1),
    ],
  }),
  page(4, {
    type: 'shortanswer',
    answers: [answer(40, 'mang*ve', 2, 5), answer(41, 'crab', 1, 5), answer(42, '*', 0, 3)],
  }),
  page(5, { type: 'numerical', answers: [answer(50, '2.5:3', 1, 6), answer(51, '7', 1, 6)] }),
  page(6, { type: 'matching', pairs }),
  page(7, { type: 'essay', answers: [answer(70, '', 5, OUT_OF_LESSON)] }),
];
const rules: AddonModLessonRules = {
  ...{ review: true, maxattempts: 3, minquestions: 0, feedback: true },
  pages,
};
let count = 0;
const step = (
  pageid: number,
  given: AddonModLessonGiven,
  fields: Partial<AddonModLessonStep> = {},
): AddonModLessonStep => ({ id: `${++count}`, pageid, given, time: 0, ...fields });
const choose = (pageid: number, ...answerids: number[]) => step(pageid, { answerids });
const write = (pageid: number, text: string) => step(pageid, { text });

describe('The rules of lessons', () => {
  it.each<[string, AddonModLessonStep, boolean, number, string?]>([
    ['the right option', choose(2, 20), true, 3, 'response 20'],
    ['the wrong option', choose(2, 21), false, 2, 'response 21'],
    ['all right options', choose(3, 31, 30), true, 4, 'response 30'],
    ['one option too many', choose(3, 30, 31, 33), false, 1, 'response 33'],
    ['one option too few', choose(3, 30), false, 3],
    ['a text with other capitals and spaces', write(4, '  Crab '), true, 5, 'response 41'],
    ['a text that fits a pattern', write(4, 'Mangrove'), true, 5, 'response 40'],
    ['a text that only seems to fit it', write(4, 'mangve roots'), false, 3, 'response 42'],
    ['a number with a comma', write(5, '2,50'), true, 6, 'response 50'],
    ['a number out of range', write(5, '3.01'), false, 5],
    ['no number', write(5, 'seven'), false, 5],
    ['all pairs', step(6, { matches: { 61: 602, 62: 601 } }), true, 7, 'response 60'],
    ['some pairs', step(6, { matches: { 61: 602, 62: 0 } }), false, 6, 'response 61'],
  ])('judges %s', (_, given, correctanswer, newpageid, response) => {
    expect(judge(rules, [], given)).toMatchObject({ correctanswer, newpageid });
    expect(judge(rules, [], given).response).toBe(response);
  });

  it('goes on at once from content pages, and nowhere without an answer', () => {
    expect(judge(rules, [], choose(1, 11))).toEqual({ newpageid: -9, inmediatejump: true });
    for (const empty of [choose(2), write(4, ' '), write(7, '<p>&nbsp;</p>'), step(6, {})]) {
      expect(judge(rules, [], empty)).toEqual({ newpageid: empty.pageid, noanswer: true });
    }
    expect(judge(rules, [], write(7, '<p><img src="a.png"></p>'))).toMatchObject({
      isessayquestion: true,
      newpageid: OUT_OF_LESSON,
    });
    const quiet = { ...rules, feedback: false };
    expect(judge(quiet, [], write(5, '1')).nodefaultresponse).toBe(true);
    expect(judge(quiet, [], choose(2, 20)).nodefaultresponse).toBe(false);
  });

  it('lets people try as often as they may, and leads on then', () => {
    const wrong = () => choose(2, 21);
    const second = judge(rules, [wrong()], wrong());
    const third = judge(rules, [wrong(), wrong()], wrong());
    expect([second.newpageid, canTryAgain(rules, second)]).toEqual([2, true]);
    expect([third.newpageid, canTryAgain(rules, third)]).toEqual([3, false]);
    expect(canTryAgain({ review: false }, second)).toBe(false);

    // A fourth answer came by the menu: it doesn't count.
    const tries = [wrong(), wrong(), wrong(), choose(2, 20)];
    expect(judge(rules, tries.slice(0, 3), tries[3]).maxattemptsreached).toBe(true);
    expect(standingOf(rules, tries)).toMatchObject({ answered: 1, correct: 0 });
    expect(standingOf({ ...rules, maxattempts: 0 }, tries).correct).toBe(1);
  });

  it('goes on where somebody was', () => {
    const start = choose(1, 10);
    expect(whereToGoOn(rules, [])).toBe(1);
    expect(whereToGoOn(rules, [start])).toBe(2);
    expect(whereToGoOn(rules, [start, choose(2, 20)])).toBe(3);
    // They may want to try again, or have left the lesson by its own way out.
    expect(whereToGoOn(rules, [start, choose(3, 33)])).toBe(3);
    expect(whereToGoOn(rules, [write(7, 'Much')])).toBe(7);
    expect(whereToGoOn(rules, [choose(1, 11)])).toBe(END_OF_LESSON);
    // A teacher has taken a page out.
    expect(whereToGoOn(rules, [start, choose(99, 1)])).toBe(2);
    expect(judge(rules, [start], choose(99, 1)).newpageid).toBe(2);
  });

  it('counts points, of essays once a teacher has judged them', () => {
    const steps = [choose(1, 10), choose(2, 21), choose(2, 20), write(4, 'crab')];
    const standing = standingOf(rules, [...steps, write(7, 'Much')]);
    expect(standing).toEqual({
      ...{ answered: 3, correct: 2, earned: 2, total: 8 },
      ...{ essays: 1, essaypoints: 5 },
    });
    expect(gradeOf(rules, standing)).toBe(25);
    expect(gradeOf({ ...rules, minquestions: 5 }, standing)).toBe(20);
    const judged = standingOf(rules, [...steps, step(7, { text: 'Much' }, { score: 4 })]);
    expect([judged.essays, gradeOf(rules, judged)]).toEqual([0, 75]);
    expect(gradeOf(rules, standingOf(rules, [choose(1, 11)]))).toBe(0);
    expect(gradeOf({ ...rules, pages: [pages[0]] }, standing)).toBeUndefined();
  });

  it('knows how much lies behind somebody, also when they go back', () => {
    expect(progressOf(rules, [], 1)).toBe(0);
    expect(progressOf(rules, [choose(1, 10)], 4)).toBe(43);
    expect(progressOf(rules, [write(4, 'crab')], 1)).toBe(43);
    const times = { starttime: 100, endtime: 160.4 };
    const steps = [choose(1, 10)];
    const outoftime = resultOf(rules, steps, { ...times, outoftime: true });
    expect(outoftime).toMatchObject({ progress: 14, timespent: 60, percent: 0 });
    expect(resultOf(rules, steps, { ...times, outoftime: false }).progress).toBe(100);
  });

  it('shows pages without what would tell the answer', () => {
    const shown = pages.slice(1).map(({ id }) => showPage(rules, [], id));
    expect(JSON.stringify(shown)).not.toMatch(/score|jumpto|response|mang/);
    expect(shown[4].page).toMatchObject({
      options: [
        { id: 61, text: 'Spring' },
        { id: 62, text: 'Mouth' },
      ],
      matches: [pairs[1].match, pairs[0].match],
    });
    expect(showPage(rules, [choose(2, 21)], 2).given).toEqual({ answerids: [21] });
  });
});

it('counts the answer that was given last, whichever device reaches the site first', () => {
  const give = (id: string, time: number, answerid: number): AddonModLessonStep => ({
    ...{ id, time, pageid: 2 },
    given: { answerids: [answerid] },
  });
  const newer = give('tablet', 20, 20);
  const steps = withSteps([newer], [give('phone', 10, 21), newer]);

  expect(steps.map(({ id }) => id)).toEqual(['phone', 'tablet']);
  expect(standingOf({ pages, maxattempts: 0 }, steps)).toMatchObject({ answered: 1, correct: 1 });
});
