import {
  type AddonModFeedbackAnswer,
  type AddonModFeedbackAnswers,
  type AddonModFeedbackItem,
  answersThatCount,
  faultOf,
  findPage,
  proceed,
} from './feedback-rules.contract';

const item = (id: number, fields: Partial<AddonModFeedbackItem> = {}): AddonModFeedbackItem => ({
  ...{ id, typ: 'textfield', name: `Question ${id}`, itemnumber: id, required: false },
  ...{ dependitem: 0, dependvalue: '' },
  ...fields,
});
const pageBreak = item(90, { typ: 'pagebreak' });
const yesOrNo = {
  typ: 'multichoice' as const,
  choices: [
    { value: '1', label: 'Yes' },
    { value: '2', label: 'No' },
  ],
};

/** The second page is for those who say yes, and the last question for those who then write "more". */
const items = [
  item(1, { ...yesOrNo, display: 'radio', required: true }),
  pageBreak,
  item(2, { dependitem: 1, dependvalue: '1', required: true }),
  pageBreak,
  item(3),
  item(4, { dependitem: 2, dependvalue: 'more', required: true }),
];

const start = { answers: {}, page: 0 };
const step = (page: number, answers: AddonModFeedbackAnswers, goprevious = false) => ({
  ...{ page, answers, goprevious },
});

describe('the rules of feedbacks', () => {
  it.each<[string, AddonModFeedbackAnswers[], (number | undefined)[]]>([
    ['asks for more', [{ 1: '1' }, { 2: 'more' }, { 3: '', 4: 'x' }], [1, 2, undefined]],
    ['leaves out a page', [{ 1: '2' }, { 3: '' }], [2, undefined]],
    ['keeps people on a page with a fault', [{ 1: '' }, { 1: '3' }, { 1: '2' }], [0, 0, 2]],
    ['takes no answer of another page', [{ 1: '1', 2: 'more' }, { 2: '' }], [1, 1]],
  ])('%s', (_, given, expected) => {
    let progress: ReturnType<typeof proceed> = start;
    const pages = given.map((answers) => {
      progress = proceed(items, progress, step(progress.page, answers));

      return progress.completed ? undefined : progress.page;
    });
    expect(pages).toEqual(expected);
  });

  it('goes back past what is left out, also with a fault, and ends only when all is answered', () => {
    const left = proceed(items, start, step(0, { 1: '2' }));
    const back = proceed(items, left, step(2, { 3: 'text' }, true));
    expect(back).toEqual({ answers: { 1: '2', 3: 'text' }, page: 0 });
    expect(proceed(items, start, step(0, { 1: '' }, true)).page).toBe(0);
    // By a link to the last page.
    expect(proceed(items, start, step(2, { 3: 'text' }))).toMatchObject({ page: 0 });
    expect(findPage(items, { 1: '2' }, 2, -1)).toBe(0);
  });

  it('forgets what somebody has answered on a way that they left', () => {
    const answers = { 1: '2', 2: 'more', 3: '', 4: 'x' };
    expect(answersThatCount(items, answers)).toEqual({ 1: '2' });
  });

  it.each<[Partial<AddonModFeedbackItem>, AddonModFeedbackAnswer | undefined, string | undefined]>([
    [{}, '', undefined],
    [{ required: true }, undefined, 'missing'],
    [{ length: 3 }, 'four', 'invalid'],
    [{ typ: 'numeric', required: true }, 0, undefined],
    [{ typ: 'numeric', rangefrom: 1 }, 0, 'invalid'],
    [{ typ: 'numeric', rangeto: 5 }, 5.1, 'invalid'],
    [{ typ: 'numeric' }, Number.NaN, 'invalid'],
    [{ ...yesOrNo, display: 'checkboxes', required: true }, [], 'missing'],
    [{ ...yesOrNo, display: 'checkboxes' }, ['1', '2'], undefined],
    [{ ...yesOrNo, display: 'dropdown' }, ['1'], 'invalid'],
    [{ typ: 'captcha' }, '', 'missing'],
    [{ typ: 'label', required: true }, undefined, undefined],
  ])('finds in %j with the answer %j: %s', (fields, answer, expected) => {
    expect(faultOf(item(1, fields), answer)).toBe(expected);
  });
});
