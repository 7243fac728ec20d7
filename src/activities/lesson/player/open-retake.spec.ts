import { TestBed } from '@angular/core/testing';

import { CoreSecureStorage } from '@/services/secure/secure-storage';
import { notReachedError } from '@/services/sites/failures';
import { CoreWait } from '@/services/util/wait';
import { TestAccounts } from '@/testing/accounts';
import { Refusal } from '@/testing/site';
import type { AddonModLessonLessonData, AddonModLessonPreventReason } from '../lesson.contract';
import {
  type AddonModLessonGiven,
  type AddonModLessonPage,
  type AddonModLessonResult,
  type AddonModLessonRules,
  type AddonModLessonStep,
  END_OF_LESSON,
  judge,
  resultOf,
  showPage,
  whereToGoOn,
} from '../lesson-rules.contract';
import { AddonModLesson } from '../lesson-service';
import { AddonModLessonSync } from '../lesson-sync';
import { OpenRetake } from './open-retake';

const choice = (id: number, next: number): AddonModLessonPage => ({
  ...{ id, title: `Page ${id}`, type: 'multichoice', display: true, displayinmenublock: true },
  pagecontent: '',
  answers: [
    { id: id * 10, answer: 'Right', score: 1, jumpto: next, response: 'Yes' },
    { id: id * 10 + 1, answer: 'Wrong', score: 0, jumpto: id, response: 'No' },
  ],
});
const pages: AddonModLessonPage[] = [
  {
    ...choice(1, 2),
    type: 'content',
    answers: [{ id: 10, answer: 'Go on', score: 0, jumpto: 2 }],
  },
  choice(2, 4),
  choice(3, 4),
  choice(4, END_OF_LESSON),
];
const rules: AddonModLessonRules = {
  ...{ review: true, maxattempts: 0, minquestions: 0, feedback: true },
  pages,
};
/** With a wrong answer on the way. */
const answers = [10, 21, 20, 40];

/** The site's side of a lesson. Any of its answers may get lost. */
class LessonSite {
  steps: AddonModLessonStep[] = [];
  results: AddonModLessonResult[] = [];
  passwords = new Set<unknown>();
  isOffline = true;
  reasons: AddonModLessonPreventReason[] = [];
  loses = () => false;

  constructor({ sites }: TestAccounts) {
    const mayGetLost = <Answer>(answer: Answer): Answer => {
      if (this.loses()) {
        throw new Error('The answer got lost');
      }
      return answer;
    };
    Object.assign(sites.answers, {
      mod_lesson_get_lesson: () => this.lesson,
      mod_lesson_get_pages_possible_jumps: () => pages,
      mod_lesson_launch_attempt: () => ({ starttime: 1, timenow: 1, messages: [] }),
      mod_lesson_get_page_data: ({ pageid }) => showPage(rules, this.steps, pageid),
      mod_lesson_process_page: ({ step, retake, password }) => {
        this.passwords.add(password);
        if (retake !== this.results.length) {
          throw new Refusal('retakeover');
        }
        const known = this.steps.findIndex(({ id }) => id === step.id);
        const at = known < 0 ? this.steps.push(step) - 1 : known;
        return mayGetLost(judge(rules, this.steps.slice(0, at), step));
      },
      mod_lesson_finish_attempt: ({ retake, time, starttime, outoftime }) => {
        const times = { starttime, endtime: time, outoftime };
        this.results[retake] ??= resultOf(rules, this.steps, times);
        this.steps = [];
        return mayGetLost(this.results[retake]);
      },
    } satisfies typeof sites.answers);
  }

  private get lesson(): AddonModLessonLessonData {
    const { steps, results, isOffline } = this;

    return {
      ...rules,
      ...{ id: 5, coursemodule: 50, course: 2, name: 'Lesson', timelimit: 0, grade: 10 },
      ...{ retake: true, canreview: true, allowofflineattempts: isOffline, progressbar: false },
      ...{ ongoing: false, displaymenu: false, slideshow: false, mediawidth: 0, mediaheight: 0 },
      ...{ completiontimespent: 0, mediafiles: [], pages: [] },
      access: {
        ...{ canmanage: false, canviewreports: false, preventaccessreasons: this.reasons },
        ...{ attemptscount: results.length, firstpageid: 1 },
        open: steps.length
          ? { starttime: 1, pageid: whereToGoOn(rules, steps), steps: [...steps] }
          : undefined,
      },
    };
  }
}

describe('OpenRetake', () => {
  let accounts: TestAccounts;
  let site: LessonSite;
  let siteId: string;

  beforeEach(async () => {
    // What the last test still had on its way may have made the services anew.
    TestBed.resetTestingModule();
    vi.spyOn(console, 'warn').mockReturnValue();
    accounts = new TestAccounts();
    site = new LessonSite(accounts);
    siteId = await accounts.signIn('https://school.example');
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  /** Taps "Start", or with null follows an address. */
  const open = async (number: number | null = site.results.length) => {
    const retake = new OpenRetake(siteId, 50);
    await retake.start({ number: number ?? undefined });
    return retake;
  };
  const choose = (id: number): AddonModLessonGiven => ({ answerids: [id] });

  /** Plays the lesson to its end, and tells the pages that were shown. */
  async function play(before: (at: number) => boolean | void = () => {}): Promise<{
    retake: OpenRetake;
    shown: unknown[];
  }> {
    let retake = await open();
    const shown: unknown[] = [];
    for (const [at, answer] of answers.entries()) {
      if (before(at)) {
        // The browser was killed, and the person comes back.
        retake = await open();
      }
      shown.push(retake.page()!.page.id);
      await retake.answer(choose(answer));
      if (retake.phase() === 'feedback') {
        const { correctanswer, newpageid } = retake.outcome()!;
        shown.push(correctanswer);
        await retake.goTo(newpageid);
      }
    }
    expect(retake.phase()).toBe('over');

    return { retake, shown };
  }

  const expected = { answered: 2, correct: 2, earned: 2, total: 2, percent: 100 };
  const path = [1, 2, false, 2, true, 4, true];

  it.each<[string, (at: number) => boolean | void]>([
    ['with a connection', () => {}],
    ['without one', () => void (accounts.sites.isOffline = true)],
    ['when it comes and goes', (at) => void (accounts.sites.isOffline = at % 2 === 0)],
    ['when it goes for good', (at) => void (accounts.sites.isOffline = at > 1)],
    ['when answers get lost', (at) => void (site.loses = () => at % 2 === 1)],
    ['in a browser that is killed', () => true],
    [
      'in one that is killed without a connection',
      (at) => {
        accounts.sites.isOffline = at > 0;
        return true;
      },
    ],
  ])('gives the same pages and the same grade %s', async (_, before) => {
    const { retake, shown } = await play(before);
    expect(shown).toEqual(path);
    expect(retake.end()!.result).toMatchObject(expected);

    accounts.sites.isOffline = false;
    site.loses = () => false;
    await AddonModLessonSync.syncActivity(5, siteId, true);
    expect(site.results).toMatchObject([expected]);
    expect(await AddonModLessonSync.getUnsent(5, siteId)).toEqual([]);
  });

  it('shows what came of a retake that was finished on the way', async () => {
    const offline = () => void (accounts.sites.isOffline = true);
    const { retake } = await play(offline);
    expect(retake.end()!.isStored).toBe(true);
    expect((await open()).end()).toMatchObject({ isStored: true, result: expected });

    accounts.sites.isOffline = false;
    expect((await open()).end()).toMatchObject({ isStored: false, result: expected });
    await retake.lookUp();
    expect(retake.end()!.isStored).toBe(false);
    // Another one begins by a tap, not by a reload.
    expect((await open(0)).end()).toMatchObject({ isStored: false, result: expected });
    expect((await open(null)).end()).toMatchObject({ isStored: false, result: expected });
    expect((await open()).page()!.page.id).toBe(1);
  });

  it.each([
    ['with a connection', false],
    ['without one', true],
  ])('stops where the site takes no more, and keeps what was answered %s', async (_, isOffline) => {
    const retake = await open();
    await retake.answer(choose(10));
    // Another device has finished it.
    site.results.push(resultOf(rules, [], { starttime: 1, endtime: 2, outoftime: false }));
    accounts.sites.isOffline = isOffline;
    await retake.answer(choose(21));
    if (isOffline) {
      expect(retake.phase()).toBe('feedback');
      accounts.sites.isOffline = false;
      await AddonModLessonSync.syncActivity(5, siteId);
      await retake.lookUp();
    }
    expect([retake.phase(), retake.end()]).toEqual(['refused', undefined]);
    const unsent = await AddonModLessonSync.getUnsent(5, siteId);
    expect(unsent).toMatchObject([{ entry: { problem: 'Refused: retakeover' } }]);
    expect((await open(0)).phase()).toBe('refused');

    // Once that is given up, people see what counts.
    await AddonModLessonSync.discard(5, unsent[0], siteId);
    await retake.lookUp();
    expect(retake.end()).toMatchObject({ isStored: false, result: site.results[0] });
  });

  it('goes on from where somebody has got in another tab, and else stays as it is', async () => {
    const [one, other] = [await open(), await open()];
    const shown = one.page();
    await one.catchUp();
    expect(one.page()).toBe(shown);

    accounts.sites.isOffline = true;
    await other.answer(choose(10));
    await other.answer(choose(20));
    await one.catchUp();
    expect(one.page()!.page.id).toBe(4);
  });

  it.each([true, false])(
    'goes on from another device’s page on a slow site (offline use: %s)',
    async (isOffline) => {
      site.isOffline = isOffline;
      await open();
      site.steps = [{ id: 'elsewhere', pageid: 1, given: choose(10), time: 1 }];
      vi.useFakeTimers({ shouldAdvanceTime: true });
      const { answers } = accounts.sites;
      const read = answers.mod_lesson_get_lesson!;
      answers.mod_lesson_get_lesson = async (...call) => {
        await CoreWait.wait(7000);
        return read(...call);
      };
      const opening = open();
      await vi.advanceTimersByTimeAsync(7500);
      expect((await opening).page()!.page.id).toBe(2);
    },
  );

  it('knows all that was answered, though a slow site is still getting it', async () => {
    const retake = await open();
    accounts.sites.isOffline = true;
    for (const answer of [10, 20, 41]) {
      await retake.answer(choose(answer));
      await retake.goTo(retake.outcome()?.newpageid ?? retake.page()!.page.id);
    }
    accounts.sites.isOffline = false;
    vi.useFakeTimers({ shouldAdvanceTime: true });
    const { answers } = accounts.sites;
    const [read, take] = [answers.mod_lesson_get_lesson!, answers.mod_lesson_process_page!];
    answers.mod_lesson_get_lesson = async (...call) => {
      await CoreWait.wait(700);
      return read(...call);
    };
    answers.mod_lesson_process_page = async (...call) => {
      await CoreWait.wait(700);
      return take(...call);
    };
    const opening = open();
    await vi.advanceTimersByTimeAsync(12_000);
    expect((await opening).page()!.standing).toMatchObject({ answered: 2, correct: 1 });
  });

  it('keeps nobody at each page who plays while the site is silent', async () => {
    const retake = await open();
    vi.useFakeTimers({ shouldAdvanceTime: true });
    const { answers } = accounts.sites;
    const take = answers.mod_lesson_process_page!;
    const silence = Promise.withResolvers<void>();
    const limit = async () => {
      await CoreWait.wait(15_000);
      throw notReachedError();
    };
    answers.mod_lesson_process_page = async (...call) => {
      await Promise.race([silence.promise, limit()]);
      return take(...call);
    };
    for (const answer of [10, 21]) {
      void retake.answer(choose(answer));
      // Most people look at a page for longer than a request may take.
      await vi.advanceTimersByTimeAsync(20_000);
    }
    await retake.goTo(2);
    void retake.answer(choose(20));
    await vi.advanceTimersByTimeAsync(500);
    expect(retake.outcome()?.correctanswer).toBe(true);

    silence.resolve();
    await AddonModLessonSync.syncActivity(5, siteId, true);
    expect(site.steps).toHaveLength(3);
  });

  it('asks the site for each page where the lesson is not for offline use', async () => {
    site.isOffline = false;
    const retake = await open();
    await retake.answer(choose(10));
    expect(retake.page()!.page.id).toBe(2);

    // An answer that got lost counts once; another one after it is a new try.
    site.loses = () => true;
    await expect(retake.answer(choose(21))).rejects.toThrow();
    await expect(retake.answer(choose(21))).rejects.toThrow();
    expect(site.steps).toHaveLength(2);
    expect([retake.phase(), retake.page()!.page.id]).toEqual(['page', 2]);
    site.loses = () => false;
    await retake.answer(choose(20));
    expect(site.steps.map(({ given }) => given.answerids?.[0])).toEqual([10, 21, 20]);

    // Trying again is a new one, also with the same answer.
    await retake.goTo(2);
    await retake.answer(choose(20));
    expect(site.steps).toHaveLength(4);
  });

  it('says why nobody can play now', async () => {
    site.reasons = [{ reason: 'password', message: 'It has a password.' }];
    accounts.sites.answers.mod_lesson_get_pages_possible_jumps = () => {
      throw new Refusal('passworderror');
    };
    await expect(open()).rejects.toThrow('It has a password.');
  });

  it('takes one tap for one, and an empty answer for none', async () => {
    const retake = await open();
    await Promise.all([retake.answer(choose(10)), retake.answer(choose(10))]);
    expect(await retake.answer({ answerids: [] })).toBe(false);
    expect([retake.phase(), site.steps.length]).toEqual(['page', 1]);
  });

  it('sends the password with each page, and leaves it out of all that is stored', async () => {
    await AddonModLesson.storePassword(50, 'sesame', siteId);
    accounts.sites.isOffline = false;
    const retake = await open();
    accounts.sites.isOffline = true;
    await retake.answer(choose(10));
    const unsent = await AddonModLessonSync.getUnsent(5, siteId);
    expect(JSON.stringify(unsent)).not.toContain('sesame');

    accounts.sites.isOffline = false;
    await AddonModLessonSync.syncActivity(5, siteId);
    expect([...site.passwords]).toEqual(['sesame']);
    expect(await CoreSecureStorage.get(siteId, 'AddonModLesson:50')).toBe('sesame');
  });

  it('starts no clock while people are elsewhere', async () => {
    site.isOffline = false;
    const launch = vi.spyOn(AddonModLesson, 'launchRetake');
    const comingBack = Promise.withResolvers<void>();
    const untilInSight = vi.fn(() => comingBack.promise);
    const retake = new OpenRetake(siteId, 50, { untilInSight, onFailure: () => undefined });
    const starting = retake.start({ number: 0 });
    await vi.waitFor(() => expect(untilInSight).toHaveBeenCalled());
    expect(launch).not.toHaveBeenCalled();
    comingBack.resolve();
    await starting;
    expect(retake.phase()).toBe('page');
  });
});
