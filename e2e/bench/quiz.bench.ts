import type { Page } from '@playwright/test';

import { AppServer } from '../support/app-server.ts';
import { openActivity } from '../support/course.ts';
import { test } from '../support/test.ts';
import { atQuarterSpeed } from './opening.ts';
import { report } from './report.ts';

/** What the bare page offers. */
declare const openPage: (path: string) => void;
declare const leavePage: () => void;

/** 60 questions on 12 pages, to be answered without a connection. */
const QUIZ = 1104;
const PAGES = 10;

test('The next page of a downloaded quiz on a slow phone', async ({ page, site, context }) => {
  const barePage = new AppServer(process.env.BARE_PAGE_FOLDER ?? 'dist/bare-page');
  await barePage.start();
  const bare = await context.newPage();
  await bare.goto(barePage.url);
  // Pages behind another one aren't drawn.
  await page.bringToFront();
  await openActivity(page, site, QUIZ);
  await page.getByRole('button', { name: 'Take the quiz' }).click();
  await page.getByRole('button', { name: 'Start attempt' }).click();
  await page.getByRole('heading', { name: 'Question 1' }).waitFor();

  const devTools = await context.newCDPSession(page);
  const bareTools = await context.newCDPSession(bare);
  const times: number[] = [];
  const bareTimes: number[] = [];
  for (let round = 0; round < PAGES; round++) {
    await page.bringToFront();
    await page.locator('core-question input:not([type=hidden])').first().click();
    await page.keyboard.type('6');
    await page.waitForTimeout(1000);
    const next = page.getByRole('button', { name: 'Next' });
    await next.evaluate((button) =>
      Object.assign(window, { openQuestions: () => (button as HTMLElement).click() }),
    );
    await atQuarterSpeed(
      devTools,
      async () =>
        void times.push(await timeToAnswer(page, `#addon-mod_quiz-question-${round * 5 + 6}`)),
    );

    await bare.bringToFront();
    await bare.evaluate(() =>
      Object.assign(window, { openQuestions: () => openPage('/questions') }),
    );
    await atQuarterSpeed(
      bareTools,
      async () => void bareTimes.push(await timeToAnswer(bare, '.question')),
    );
    await bare.evaluate(() => leavePage());
    await bare.locator('page-questions').waitFor({ state: 'detached' });
  }
  // The first round compiles what the others use.
  const what = 'The next page of a downloaded quiz, beside a plain page of these questions';
  report(what, times.slice(1), bareTimes.slice(1), 1.5);
  await bare.close();
  await barePage.stop();
});

/** Opens the next questions. */
declare const openQuestions: () => void;

/** Answers how many milliseconds pass until the first question can be answered. */
function timeToAnswer(page: Page, question: string): Promise<number> {
  return page.evaluate(async (selector) => {
    const nextFrame = () => new Promise(requestAnimationFrame);
    const start = performance.now();
    openQuestions();
    const canBeAnswered = () => {
      const field = document.querySelector(`${selector} input:not([type=hidden])`);
      const { left, top, width, height } = field?.getBoundingClientRect() ?? new DOMRect();
      return !!field && document.elementFromPoint(left + width / 2, top + height / 2) === field;
    };
    while (!canBeAnswered()) {
      await nextFrame();
    }
    await nextFrame();
    return performance.now() - start;
  }, question);
}
