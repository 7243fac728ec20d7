import { TestBed } from '@angular/core/testing';

import { beginTurn, endTurn } from '@/platform/tab-turn';
import { SiteClock } from '@/services/time/site-clock';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import { getUnsentAttempt } from '../attempt-work';
import type { AddonModQuizAttempt, AddonModQuizAttemptPage } from '../quiz.contract';
import type { AddonModQuizRecord } from '../quiz-service';
import { AddonModQuizSync } from '../quiz-sync';
import { SUMMARY } from './last-place';
import { type AttemptScreen, OpenAttempt } from './open-attempt';

const NOW = 1_800_000_000;

/** A quiz with a question on each of its two pages, on a site whose clock is right. */
class QuizSite {
  readonly accounts = new TestAccounts();
  attempt = {
    id: 7,
    quiz: 3,
    attempt: 1,
    state: 'inprogress',
    currentpage: 0,
  } as AddonModQuizAttempt;
  /** What the site has, by the names of the fields. */
  saved: Record<string, string> = {};
  /** What came to the site, in its order. */
  readonly calls: string[] = [];
  /** The version of each question, which grows with every answer that counts, and when it was answered last. */
  private readonly versions = [0, 1].map((place) => ({ check: checkOf(place), count: 1, time: 0 }));

  constructor() {
    const now = () => Math.floor(NOW + performance.now() / 1000);
    const take = (name: string, data: Record<string, string>) => {
      this.calls.push(name);
      this.requireOpen();
      const given = this.versions.filter(({ check }) => check in data);
      if (given.some(({ check, count }) => Number(data[check]) !== count)) {
        throw new Refusal('submissionoutofsequencefriendlymessage');
      }
      Object.assign(this.saved, data);
      for (const version of given) {
        version.count += Number(name !== 'save');
        version.time = now();
      }
    };
    const getPage = (page: number): AddonModQuizAttemptPage => {
      this.requireOpen();
      const questions = [0, 1].map((place) => ({
        slot: place + 1,
        page: place,
        type: 'shortanswer',
        stateclass: 'notyetanswered',
        questionnumber: String(place + 1),
        lastactiontime: this.versions[place].time,
        html: `<input type="hidden" name="${checkOf(place)}" value="${this.versions[place].count}" />
          <input name="${fieldOf(place)}" value="${this.saved[fieldOf(place)] ?? ''}" />`,
      }));
      return {
        attempt: { ...this.attempt },
        questions: questions.filter((question) => page === -1 || question.page === page),
        nextpage: page === 0 ? 1 : -1,
        timenow: now(),
      };
    };
    this.accounts.sites.answers = {
      ...this.accounts.sites.answers,
      core_site_get_time: () => ({ timenow: now() }),
      mod_quiz_get_attempt_data: ({ page }) => getPage(page),
      mod_quiz_get_attempt_summary: () => getPage(-1),
      mod_quiz_view_attempt: () => ({ status: true }),
      mod_quiz_view_attempt_summary: () => ({ status: true }),
      mod_quiz_save_attempt: ({ data }) => {
        take('save', data);
        return { status: true };
      },
      mod_quiz_process_attempt: ({ data, finishattempt, timeup }) => {
        take(finishattempt ? 'submit' : timeup ? 'time up' : 'process', data);
        this.attempt.state = finishattempt || timeup ? 'finished' : 'inprogress';
        return { state: this.attempt.state };
      },
    };
  }

  private requireOpen(): void {
    if (this.attempt.state === 'finished') {
      throw new Refusal('attemptalreadyclosed');
    }
  }
}

const fieldOf = (page: number) => `q7:${page + 1}_answer`;
const checkOf = (page: number) => `q7:${page + 1}_sequencecheck`;

let site: QuizSite;
let siteId: string;
let form: Record<string, string> = {};
let told: string[];
let opened: OpenAttempt[];

beforeEach(async () => {
  // What the last test still had on its way may have made the services anew.
  TestBed.resetTestingModule();
  site = new QuizSite();
  siteId = await site.accounts.signIn('https://school.example');
  vi.useFakeTimers({ now: NOW * 1000, shouldAdvanceTime: true });
  sessionStorage.clear();
  told = [];
  opened = [];
});
afterEach(async () => {
  for (const open of opened) {
    // Whatever is on its way belongs to this test.
    await open.delivery.autoSave.saveNow();
    open.close();
  }
  setHidden(false);
  vi.useRealTimers();
});

async function begin(
  quiz: Partial<AddonModQuizRecord> = {},
  screen: Partial<AttemptScreen> = {},
): Promise<OpenAttempt> {
  const record = {
    ...{ id: 3, coursemodule: 30, course: 2, name: 'Crabs', autosaveperiod: 60 },
    ...{ navmethod: 'free', activerulenames: ['timelimit'], allowofflineattempts: false },
    ...quiz,
  } as AddonModQuizRecord;
  const open = new OpenAttempt(record, site.attempt, siteId, await SiteClock.of(siteId), {
    readAnswers: () => form,
    noteSaved: () => undefined,
    tell: (message) => told.push(message),
    ...screen,
  });
  opened.push(open);
  await open.start();
  write('', open.attempt().currentpage);

  return open;
}

function write(text: string, page = 0): void {
  form = { [checkOf(page)]: '1', [fieldOf(page)]: text };
}
const setDeviceClock = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);
const after = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);
function setHidden(isHidden: boolean): void {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue(isHidden ? 'hidden' : 'visible');
  document.dispatchEvent(new Event('visibilitychange'));
}

it('leads through the pages to the summary, and ends with the submission', async () => {
  const open = await begin();
  expect([open.phase(), open.page()?.next]).toEqual(['answering', 1]);
  write('Uca');
  await open.open(1);
  expect([site.saved[fieldOf(0)], open.page()?.previous]).toEqual(['Uca', 0]);
  write('ten', 1);
  await open.open(SUMMARY);
  expect(open.phase()).toBe('summary');
  await open.submit();
  expect(site.calls).toEqual(['process', 'process', 'submit']);
  expect(open.end()).toEqual({ how: 'submitted', isSent: true });
});

it('ends when the time of the site is over, not that of the device', async () => {
  site.attempt.endtime = NOW + 600;
  const open = await begin();
  write('Uca');
  setDeviceClock(3600);
  await after(60);
  expect(open.phase()).toBe('answering');
  setDeviceClock(-7200);
  await after(545);
  expect(open.end()).toEqual({ how: 'timeUp', isSent: true });
  expect(site.saved[fieldOf(0)]).toBe('Uca');
});

it('goes on when the site gives more time than the device knew of', async () => {
  site.attempt.endtime = NOW + 60;
  const open = await begin();
  site.attempt.endtime = NOW + 600;
  await after(70);
  expect([open.phase(), site.attempt.state]).toEqual(['answering', 'inprogress']);
  expect(open.countdown.endTime()).toBe(NOW + 600);
});

it.each([{ allowofflineattempts: false }, { allowofflineattempts: true, autosaveperiod: 0 }])(
  'sends what the site lacks as soon as the phone is locked: %j',
  async (quiz) => {
    await begin(quiz);
    write('Uca');
    setHidden(true);
    await vi.waitFor(() => expect(site.saved[fieldOf(0)]).toBe('Uca'));
  },
);

it('goes on without a connection where the quiz allows it, and saves what it can', async () => {
  const open = await begin({ allowofflineattempts: true });
  site.accounts.sites.isOffline = true;
  write('Uca');
  await open.open(1);
  await open.open(0);
  expect(open.page()?.questions[0].localAnswers).toEqual({ [fieldOf(0)]: 'Uca' });
  site.accounts.sites.isOffline = false;
  await open.open(1);
  await vi.waitFor(() => expect(site.saved[fieldOf(0)]).toBe('Uca'));
  await vi.waitFor(async () => expect(await getUnsentAttempt(siteId, 7)).toBeUndefined());
  // It isn't on this device any more, but among what was read of the site.
  await open.open(0);
  expect(open.page()?.questions[0].html).toContain('value="Uca"');
});

it('goes on while a silent site has what was sent, whose late arrival costs no newer answer', async () => {
  const open = await begin();
  write('Crab');
  site.accounts.sites.isOffline = true;
  await expect(open.open(1)).rejects.toThrow();
  write('Crabs');
  await open.delivery.autoSave.check();
  open.close();
  site.accounts.sites.isOffline = false;

  const silence = Promise.withResolvers<void>();
  const { answers } = site.accounts.sites;
  const take = answers.mod_quiz_process_attempt!;
  answers.mod_quiz_process_attempt = async (...call) => {
    await silence.promise;
    return take(...call);
  };
  const sending = AddonModQuizSync.syncActivity(3, siteId);
  const opening = begin();
  await after(5);
  const again = await opening;
  expect(again.page()?.questions[0].localAnswers).toEqual({ [fieldOf(0)]: 'Crabs' });
  write('Uca');
  await again.delivery.autoSave.check();
  await after(5);
  silence.resolve();
  await sending;
  expect(site.saved[fieldOf(0)]).toBe('Crabs');

  await again.open(1);
  expect([site.saved[fieldOf(0)], told]).toEqual(['Uca', []]);
});

it('knows what it has sent long after that has arrived, though the clock of this device is slow', async () => {
  const open = await begin();
  const { answers } = site.accounts.sites;
  const take = answers.mod_quiz_process_attempt!;
  const silence = Promise.withResolvers<void>();
  answers.mod_quiz_process_attempt = async (...call) => {
    await silence.promise;
    return take(...call);
  };
  write('Crabs');
  const goingOn = expect(open.open(1)).rejects.toThrow();
  await after(16);
  await goingOn;
  silence.resolve();
  await vi.waitFor(async () => expect(await getUnsentAttempt(siteId, 7)).toBeUndefined());

  write('Uca');
  vi.spyOn(await SiteClock.of(siteId), 'now', 'get').mockReturnValue(NOW);
  await open.open(1);
  expect([site.saved[fieldOf(0)], told]).toEqual(['Uca', []]);
});

it('goes on with what is stored while the site keeps silent, until it says that the attempt is over', async () => {
  const quiz = { allowofflineattempts: true };
  (await begin(quiz)).close();
  const silence = Promise.withResolvers<void>();
  const { answers } = site.accounts.sites;
  const read = answers.mod_quiz_get_attempt_data!;
  answers.mod_quiz_get_attempt_data = async (...call) => {
    await silence.promise;
    return read(...call);
  };
  const opening = begin(quiz);
  await after(5);
  const open = await opening;
  write('Uca');
  await open.delivery.autoSave.check();
  site.attempt.state = 'finished';
  silence.resolve();
  await vi.waitFor(() => expect(open.end()?.how).toBe('closed'));
  const unsent = await getUnsentAttempt(siteId, 7);
  expect(unsent?.data.answers[0].fields).toEqual({ [fieldOf(0)]: 'Uca' });
});

it('lets nothing that was still on its way come over what was answered in another tab', async () => {
  const quiz = { allowofflineattempts: true };
  const open = await begin(quiz, { wasElsewhere: async () => true });
  site.accounts.sites.isOffline = true;
  write('Older');
  await open.delivery.autoSave.check();
  const other = await begin(quiz);
  write('Newer');
  await other.delivery.autoSave.check();

  write('Older');
  endTurn();
  await open.delivery.autoSave.saveNow();
  beginTurn();
  const [answer] = (await getUnsentAttempt(siteId, 7))!.data.answers;
  expect(answer.fields).toEqual({ [fieldOf(0)]: 'Newer' });
});

it('takes no field of before for an answer when it comes back from another tab', async () => {
  const quiz = { allowofflineattempts: true };
  const open = await begin(quiz, { wasElsewhere: async () => true });
  site.accounts.sites.isOffline = true;
  write('Older');
  await open.delivery.autoSave.check();
  const other = await begin(quiz);
  write('Newer');
  await other.delivery.autoSave.check();

  write('Older');
  await open.comeBack();
  // Now the page is drawn.
  write('Newer');
  await after(1);
  const [answer] = (await getUnsentAttempt(siteId, 7))!.data.answers;
  expect(answer.fields).toEqual({ [fieldOf(0)]: 'Newer' });
});

it('lets nobody go on with older answers than those of another tab, however silent the site is', async () => {
  const open = await begin({}, { wasElsewhere: async () => true });
  write('Older');
  await open.delivery.autoSave.check();
  const other = await begin();
  site.accounts.sites.isOffline = true;
  write('Newer');
  await other.delivery.autoSave.check();

  write('Older');
  await expect(open.comeBack()).rejects.toThrow();
  write('Older, and more');
  await open.delivery.autoSave.check();
  const [answer] = (await getUnsentAttempt(siteId, 7))!.data.answers;
  expect(answer.fields).toEqual({ [fieldOf(0)]: 'Newer' });
});

it('keeps nobody who leaves while the next page is still on its way', async () => {
  const open = await begin();
  write('Uca');
  site.accounts.sites.answers.mod_quiz_get_attempt_data = () => new Promise(() => {});
  void open.open(1);
  await vi.waitFor(() => expect(open.task()).toBe('reading'));
  await open.leave();
  expect(site.saved[fieldOf(0)]).toBe('Uca');
});

it('goes on saving for those who are back before their last answer was kept', async () => {
  const open = await begin();
  write('Crab');
  const resting = open.rest();
  await open.comeBack();
  await resting;
  write('Uca');
  await after(6);
  const unsent = await getUnsentAttempt(siteId, 7);
  expect(unsent?.data.answers[0].fields).toEqual({ [fieldOf(0)]: 'Uca' });
});

it('ends with the reason of the site once that takes no more answers, and keeps them', async () => {
  const open = await begin();
  site.attempt.state = 'finished';
  write('Uca');
  await after(70);
  expect(open.end()).toEqual({
    how: 'closed',
    isSent: false,
    reason: 'Refused: attemptalreadyclosed',
  });
  const unsent = await getUnsentAttempt(siteId, 7);
  expect(unsent?.data.answers[0].fields).toEqual({ [fieldOf(0)]: 'Uca' });
});

it('keeps nothing that the site has got before it was closed', async () => {
  const open = await begin();
  write('Uca');
  await after(70);
  expect(site.saved[fieldOf(0)]).toBe('Uca');
  site.attempt.state = 'finished';
  await open.open(1);
  expect(open.end()?.how).toBe('closed');
  expect(await getUnsentAttempt(siteId, 7)).toBeUndefined();
});

it('knows what was just answered, and why the site refuses it', async () => {
  const open = await begin();
  write('Uca');
  const states = async () => (await open.getQuestions())?.map(({ stateclass }) => stateclass);
  expect(await states()).toEqual(['answersaved', 'notyetanswered']);

  const { answers } = site.accounts.sites;
  const take = answers.mod_quiz_save_attempt;
  answers.mod_quiz_save_attempt = () => {
    throw new Refusal('nopermissions');
  };
  await after(70);
  expect(open.delivery.autoSave.refusal()).toBe('Refused: nopermissions');
  answers.mod_quiz_save_attempt = take;
  write('Crabs');
  await after(70);
  expect(open.delivery.autoSave.refusal()).toBe('');
});

it('shows the same page after a reload, but not after somebody has left', async () => {
  const open = await begin();
  await open.open(1);
  expect((await begin()).currentPage).toBe(1);
  open.close();
  expect((await begin()).currentPage).toBe(0);
});
