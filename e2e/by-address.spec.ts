import { button } from './support/course.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

test('a page that is opened by its address leads back, step by step, through what it belongs to', async ({
  page,
  site,
}) => {
  const ways = [
    ['/main/home/mod_quiz/2/1100/review/1', '/mod_quiz/2/1100', '/home/course/2/contents'],
    ['/main/home/mod_glossary/11/1500/entry/1', '/mod_glossary/11/1500', '/course/11/contents'],
    ['/main/home/mod_forum/discussion/1', '/home/mod_forum/2/2800'],
    ['/main/more/calendar/event/33', '/more/calendar/index', '/main/more'],
    ['/main/home/storage/5', '/home/storage'],
    ['/settings/about/licenses', '/settings/about', '/settings'],
  ];
  await signIn(page, site);
  for (const [address, ...steps] of ways) {
    await page.goto(address);
    await page.locator('ion-content').first().waitFor();
    await expect(page.locator('[aria-busy=true]:visible')).toHaveCount(0);
    for (const step of steps) {
      await page.locator('ion-back-button:visible').click();
      await expect(page).toHaveURL(new RegExp(`${step}$`));
      await expect(page.locator('ion-router-outlet > .ion-page-invisible')).toHaveCount(0);
      await expect(page.locator('ion-header:visible')).toHaveCount(1);
    }
  }
});

test('what can’t be read says why in its place, once, and can be tried again', async ({
  page,
  site,
}) => {
  const addresses = ['/main/home/mod_choice/2/2100', '/main/messages/contacts'];
  await signIn(page, site);
  for (const address of addresses) {
    await site.setUnreachable(true);
    await page.goto(address);
    await expect(page.locator('core-load-error')).toContainText("Can't reach the site.");
    await expect(page.getByRole('alertdialog')).toHaveCount(0);
    await site.setUnreachable(false);
    await button(page, 'Try again').click();
    await expect(page.locator('core-load-error, [aria-busy=true]:visible')).toHaveCount(0);
  }
});
