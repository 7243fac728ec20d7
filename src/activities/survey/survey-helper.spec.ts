import type { AddonModSurveyQuestion } from './survey.contract';
import { AddonModSurveyHelper } from './survey-helper';

const question = (fields: Partial<AddonModSurveyQuestion>): AddonModSurveyQuestion => ({
  id: 1,
  parent: 0,
  type: 1,
  text: 'we draw.',
  intro: '',
  multi: '',
  options: 'Never,Always',
  ...fields,
});
const group = (type: number) => [
  question({ id: 10, type, multi: '11,12' }),
  question({ id: 11, parent: 10 }),
  question({ id: 12, parent: 10 }),
];
const names = (questions: AddonModSurveyQuestion[]) =>
  AddonModSurveyHelper.formatQuestions(questions).map(({ num, name }) => [num, name]);

describe('AddonModSurveyHelper', () => {
  it('numbers and names what can be answered, on one scale or on two', () => {
    const heading = [undefined, undefined];
    expect(names(group(1))).toEqual([heading, [1, 'q11'], [2, 'q12']]);
    expect(names(group(2))).toEqual([heading, [1, 'qP11'], [2, 'qP12']]);
    expect(names([...group(3), question({ id: 20, type: 0 })])).toEqual([
      heading,
      [1, 'qP11'],
      [2, 'q11'],
      [3, 'qP12'],
      [4, 'q12'],
      [5, 'q20'],
    ]);
  });

  it('needs answers in groups, and takes lost questions for ones on their own', () => {
    const [, first, second] = AddonModSurveyHelper.formatQuestions(group(3));
    expect([first.text, second.text, first.required]).toEqual([
      'addon.mod_survey.ipreferthat we draw.',
      'addon.mod_survey.ifoundthat we draw.',
      true,
    ]);

    const [lost] = AddonModSurveyHelper.formatQuestions([question({ parent: 99, options: '' })]);
    expect(lost).toMatchObject({ name: 'q1', num: 1, optionsArray: [] });
    expect(lost.required).toBeUndefined();
  });
});
