import type { Page } from '@playwright/test';

import { press } from './support/controls.ts';
import { button, openActivity } from './support/course.ts';
import { openOtherBrowser } from './support/other-browser.ts';
import { expect, test } from './support/test.ts';

const CHAT = 2000;

const box = (page: Page) => page.getByRole('textbox', { name: 'New message' });
const said = (page: Page) => page.locator('core-message core-format-text').allTextContents();

async function say(page: Page, text: string): Promise<void> {
  await box(page).fill(text);
  await press(page, 'Send');
  await expect(box(page)).toHaveValue('');
}

test('two people chat in two browsers, one on a bad connection, and both read the same', async ({
  page,
  site,
  browser,
  server,
}) => {
  test.slow();
  await openActivity(page, site, CHAT);
  await press(page, 'Enter the chat');
  await say(page, 'Good evening!');

  const other = await openOtherBrowser(browser, server.url, site, 'student2');
  await other.page.goto(`/main/courses/mod_chat/11/${CHAT}/live`);
  await expect(other.page.getByText('Good evening!')).toBeVisible();
  await expect(page.getByText('Made Pratama has come in')).toBeVisible();

  // The answer gets lost, so the text stays in the box. It arrives once all the same.
  await site.drop('mod_chat_send_chat_message', { afterWork: true, times: Infinity });
  await site.drop('core_site_get_write_outcome', { times: Infinity });
  await box(other.page).fill('I hear you badly.');
  await press(other.page, 'Send');
  await press(other.page, 'OK');
  await site.clearFaults();
  await press(other.page, 'Send');
  await expect(box(other.page)).toHaveValue('');

  await other.context.setOffline(true);
  await expect(other.page.getByText('You can only chat with a connection.')).toBeVisible();
  await say(page, 'And now?');
  await say(page, 'And now?');
  await other.context.setOffline(false);
  await expect(other.page.getByText('And now?')).toHaveCount(2);
  await expect
    .poll(async () => {
      const [here, there] = [await said(page), await said(other.page)];
      return here.join() === there.join() && here.filter((text) => !text.includes('how it is'));
    })
    .toEqual([
      'Good evening!',
      'Hi! Did I miss anything?',
      'I hear you badly.',
      'And now?',
      'And now?',
    ]);
  await other.context.close();

  await press(page, 'Who is here');
  await press(page, 'Beep: Lia Marlina');
  await expect(page.getByText('You have beeped Lia Marlina')).toBeVisible();
  await say(page, ' Led by a blank');

  await box(page).fill('I wanted to say');
  await page.reload();
  await expect(box(page)).toHaveValue('I wanted to say');
});

test('somebody reads what was said before', async ({ page, site }) => {
  await openActivity(page, site, CHAT);
  await press(page, 'Past chats');
  await expect(button(page, /Budi Santoso/)).toBeVisible();
  await expect(button(page, /Maria/)).toHaveCount(0);
  await press(page, 'Show more');
  await button(page, /Maria Simbolon \(1\)/).click();
  await expect(page.getByText('On the steps of the market!')).toBeVisible();
  await expect(page.getByText('doesn’t go to that market any more')).toBeVisible();
  const address = 'https://book.ciliwung.example/monitor';
  await expect(page.getByRole('link', { name: address })).toHaveAttribute('href', address);
});
