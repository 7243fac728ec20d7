import { AddonModLessonHelper } from './lesson-helper';
import type { AddonModLessonShownPage } from './lesson-rules.contract';

describe('AddonModLessonHelper', () => {
  const pagecontent =
    '<p>Rain</p><form><button value="10">Go <b>on</b></button><button value="11">Stay</button></form>';
  const page = (fields: Partial<AddonModLessonShownPage>): AddonModLessonShownPage => ({
    ...{ id: 1, title: 'Rain', type: 'multichoice', options: [] },
    ...fields,
  });

  it('tells the contents of a page from its ways on', () => {
    expect(AddonModLessonHelper.getPageContentsFromPageData({ pagecontent })).toBe('<p>Rain</p>');
    expect(AddonModLessonHelper.getPageButtonsFromHtml(pagecontent)).toMatchObject([
      { content: 'Go <b>on</b>', data: { answerids: [10] } },
      { content: 'Stay', data: { answerids: [11] } },
    ]);
    expect(AddonModLessonHelper.getPageButtonsFromHtml('')).toEqual([]);
  });

  it('describes answers that the site has refused', () => {
    const options = [
      { id: 1, text: 'Frog' },
      { id: 2, text: 'Snail' },
    ];
    const matches = [{ id: 7, text: 'Flies & gnats' }];
    const describe = (fields: Partial<AddonModLessonShownPage>, given: object) =>
      AddonModLessonHelper.describeAnswer({ page: page(fields), pagecontent }, given);
    expect(describe({ type: 'content' }, { answerids: [11] })).toBe('<p>Stay</p>');
    expect(describe({ options }, { answerids: [2] })).toBe('<p>Snail</p>');
    expect(describe({ type: 'matching', options, matches }, { matches: { 1: 7 } })).toMatch(
      /Frog → .*Flies &amp; gnats/,
    );
    expect(describe({ type: 'shortanswer' }, { text: '<i>' })).toContain('&lt;i&gt;');
    expect(describe({ type: 'essay' }, { text: '<p>Yes</p>' })).toBe('<p>Yes</p>');
  });

  it('reads links, and leaves alone what is none', () => {
    const link = AddonModLessonHelper.formatActivityLink('<a href="/mod/quiz">Quiz &amp; more</a>');
    expect(link).toEqual({ formatted: true, label: 'Quiz & more', href: '/mod/quiz' });
    expect(AddonModLessonHelper.formatActivityLink('<b>Bye</b>').formatted).toBe(false);
  });

  it('reads the answers of a report', () => {
    const read = AddonModLessonHelper.getQuestionPageAnswerDataFromHtml;
    const box =
      '<input type="checkbox" name="a" checked disabled><label class="highlight">Crab</label> <span class="badge">Right</span>';
    expect(read(box)).toMatchObject({
      ...{ isCheckbox: true, checked: true, highlight: true, content: 'Crab' },
      successBadge: 'Right',
    });
    expect(read('<input type="text" value="a &lt; b">')).toMatchObject({
      isText: true,
      value: 'a < b',
    });
    expect(
      read('<label>Frog</label><select><option>Algae<option selected>Flies</select>'),
    ).toMatchObject({ isSelect: true, content: 'Frog', value: 'Flies' });
    expect(read('<p>Essay</p>')).toEqual({ content: '<p>Essay</p>' });
    expect(
      AddonModLessonHelper.getContentPageAnswerDataFromHtml('<button>On</button> → Sea'),
    ).toEqual({ buttonText: 'On', content: '→ Sea' });
  });
});
