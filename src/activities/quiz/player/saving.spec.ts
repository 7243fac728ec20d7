import type { CoreQuestionRecord } from '@/questions/question-record';
import type { SiteClock } from '@/services/time/site-clock';
import { isOutdated, markSent, mergeAnswers } from '../attempt-work';
import type { AddonModQuizAttemptRecord, AddonModQuizRecord } from '../quiz-service';
import { AttemptAnswers } from './attempt-answers';
import { AddonModQuizAutoSave } from './auto-save';

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('warns when the site has not got the answers, but not of somebody who writes on', async () => {
  const results: ('sent' | 'stored' | 'overtaken')[] = [];
  const answers = {
    timesKept: 0,
    notice: () => true,
    keep: async () => {},
    send: async () => {
      const result = results.shift();
      answers.timesKept += Number(result === 'overtaken');
      return { state: result === 'sent' ? 'sent' : 'stored' };
    },
  };
  const autoSave = new AddonModQuizAutoSave({
    period: 30,
    isEager: false,
    canSave: () => true,
    onRefused: () => undefined,
  });
  autoSave.startCheckChangesProcess(answers as unknown as AttemptAnswers);
  const saveWith = async (...next: typeof results) => {
    results.push(...next);
    await autoSave.check();
    await vi.advanceTimersByTimeAsync(30_000);
    return autoSave.hasError();
  };

  expect(await saveWith('overtaken', 'sent')).toBe(false);
  expect(await saveWith('stored')).toBe(true);
  expect(await saveWith('sent')).toBe(false);
  expect(results).toEqual([]);
  autoSave.stopCheckChangesProcess();
  autoSave.cancelAutoSave();
});

const check = '<input type="hidden" name="q1:1_sequencecheck" value="1" />';

/** The answers on a page whose form has the hidden field of a question, and these. */
const answersOnPage = (fields = {}) =>
  new AttemptAnswers(
    'site',
    { id: 1 } as AddonModQuizRecord,
    { id: 1 } as AddonModQuizAttemptRecord,
    { now: 0 } as SiteClock,
    false,
    () => ({ 'q1:1_sequencecheck': '1', ...fields }),
  );

it('leaves alone what a question holds but cannot show', async () => {
  const answers = answersOnPage();
  const html = `${check}<textarea name="q1:1_answer">Crabs</textarea>`;

  await answers.showOn([{ slot: 1, html } as CoreQuestionRecord], undefined);
  expect(answers.notice()).toBe(false);
});

it('tells its own late answers from those of another device', () => {
  const answerOf = (value: string) => ({ 'q1:1_answer': value });
  const sequenceCheck = { name: 'q1:1_sequencecheck', value: '1' };
  const first = markSent({ slot: 1, fields: answerOf('crab'), sequenceCheck, time: 10 });
  const second = { slot: 1, fields: answerOf('crabs'), sequenceCheck, time: 20 };
  const { answers } = mergeAnswers(
    { answers: [first], files: [] },
    { answers: [second], files: [] },
  );
  // The site was slow, and took the first one after the second was written.
  const onSite = (value: string) =>
    ({
      slot: 1,
      lastactiontime: 30,
      html: `<input name="q1:1_sequencecheck" value="2" /><input name="q1:1_answer" value="${value}" />`,
    }) as CoreQuestionRecord;

  expect(isOutdated(answers[0], onSite('crab'))).toBe(false);
  expect(isOutdated(answers[0], onSite('snail'))).toBe(true);
});

it('notices a file that is added or removed before anything else happens', async () => {
  const answers = answersOnPage();
  const question = {
    slot: 1,
    type: 'essay',
    html: `${check}<div class="question-files"><a href="https://site/crab.png">crab.png</a></div>`,
  } as CoreQuestionRecord;

  await answers.showOn([question], undefined);
  const [crab] = question.attachments!.splice(0);
  expect(answers.notice()).toBe(true);
  question.attachments!.push(crab);
  expect(answers.notice()).toBe(true);
  expect(answers.notice()).toBe(false);
});

it('leaves behind what was typed just before the page ends', async () => {
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const answers = answersOnPage({ 'q1:1_answer': 'Crabs' });
  const html = `${check}<textarea name="q1:1_answer"></textarea>`;
  await answers.showOn([{ slot: 1, html } as CoreQuestionRecord], undefined);
  answers.notice();

  // Nothing that it waits for comes any more.
  void answers.keep().catch(() => {});
  expect(JSON.stringify({ ...localStorage })).toContain('Crabs');
  localStorage.clear();
});
