import type { Locator, Page } from '@playwright/test';

import type { DemoSiteControl } from '../demo-site/control.ts';
import { openOtherBrowser } from './support/other-browser.ts';
import { signIn } from './support/sign-in.ts';
import { keepSilent } from './support/silence.ts';
import { expect, test } from './support/test.ts';

/** The page's content, as the kit offers it. */
interface Scroller extends HTMLElement {
  getScrollElement(): Promise<HTMLElement>;
}

const made = 5;

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first();
const row = (page: Page, name: string) =>
  page.locator('addon-messages-row', { has: page.locator('.name', { hasText: name }) });
const form = (page: Page) => page.getByRole('textbox', { name: 'New message' });
const texts = (page: Page) => page.locator('core-message core-format-text').allInnerTexts();
const unsent = (page: Page) => page.getByRole('img', { name: 'Not sent yet' });

async function write(page: Page, text: string): Promise<void> {
  await form(page).fill(text);
  await button(page, 'Send').click();
}

async function openConversation(page: Page, userId: number): Promise<void> {
  await page.goto(`/main/messages/discussion/user/${userId}`);
  await form(page).waitFor();
}

const sendAs = (site: DemoSiteControl, from: string, userid: number, text: string) =>
  site.callAs(from, 'core_message_send_message', { userid, text, clientid: crypto.randomUUID() });

/** As a finger does. */
async function tap(element: Locator): Promise<void> {
  const { x, y, width, height } = (await element.boundingBox())!;
  const browser = await element.page().context().newCDPSession(element.page());
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
  await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints });
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}

/** How far the conversation is scrolled, and how far it could be. */
const scrollOf = (page: Page) =>
  page.locator('page-addon-messages-discussion ion-content').evaluate(async (content) => {
    const scroll = await (content as Scroller).getScrollElement();
    return {
      top: scroll.scrollTop,
      below: scroll.scrollHeight - scroll.scrollTop - scroll.clientHeight,
    };
  });

test.describe('With the app installed', () => {
  test.use({ isInstalled: true });

  test('two people write while connections drop, answers get lost and tabs are killed', async ({
    page,
    context,
    browser,
    server,
    site,
  }) => {
    test.slow();
    await signIn(page, site);
    const other = await openOtherBrowser(browser, server.url, site, 'student2');
    await openConversation(page, made);
    await openConversation(other.page, 4);
    const sent: string[] = [];
    const say = async (from: Page, text: string) => {
      sent.push(text);
      await write(from, text);
    };

    await say(page, 'one');
    await expect(other.page.getByText('one', { exact: true })).toBeVisible();

    await site.drop('core_message_send_message', { afterWork: true, times: 2 });
    await say(page, 'two, whose answer gets lost');
    await say(page, 'three');
    await expect(other.page.getByText('three', { exact: true })).toBeVisible();

    await context.setOffline(true);
    await say(page, 'four, without a connection');
    await say(page, 'five');
    await expect(unsent(page)).toHaveCount(2);
    await page.close();
    await context.setOffline(false);
    const next = await context.newPage();
    // From the list of conversations this time.
    await next.goto('/main/messages');
    await button(next, 'Made Pratama').click();
    await say(next, 'six');
    await expect(other.page.getByText('six', { exact: true })).toBeVisible();

    await say(other.page, 'seven');
    await expect(next.getByText('seven', { exact: true })).toBeVisible();
    for (const side of [next, other.page]) {
      await expect(unsent(side)).toHaveCount(0);
      expect((await texts(side)).slice(-sent.length)).toEqual(sent);
    }
    await other.context.close();
  });
});

test('a message that is on its way in one tab holds up no other tab, and arrives once', async ({
  page,
  context,
  site,
}) => {
  await signIn(page, site);
  await openConversation(page, made);
  const silence = await keepSilent(page, /core_message_send_message/, { afterWork: true });
  await write(page, 'one');
  await silence.begun;

  const next = await context.newPage();
  await next.goto(page.url());
  await button(next, 'Use here').click();
  await form(next).waitFor();
  // The first one can't note the answer, since it has no databases.
  await silence.end();
  await write(next, 'two');
  await expect.poll(async () => (await texts(next)).slice(-2)).toEqual(['one', 'two']);
  await expect(unsent(next)).toHaveCount(0);

  await button(page, 'Use here').click();
  await page.getByText('two', { exact: true }).waitFor();
  await write(page, 'three');
  await expect.poll(async () => (await texts(page)).slice(-3)).toEqual(['one', 'two', 'three']);
  await expect(unsent(page)).toHaveCount(0);
});

test('a conversation opens at its end and keeps its place while others grow around it', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await openConversation(page, made);
  await expect.poll(async () => (await scrollOf(page)).below).toBeLessThan(2);

  // Older ones load above, again and again.
  const messages = page.locator('core-message');
  await messages.first().waitFor();
  await page.mouse.move(200, 400);
  for (let count = 50; count < 200; count += 50) {
    await expect(messages).toHaveCount(count);
    const top = messages.first();
    await top.scrollIntoViewIfNeeded();
    await expect.poll(() => messages.count()).toBeGreaterThan(count);
  }
  const shown = page.locator('.entry').nth(75);
  await shown.evaluate((element) => element.scrollIntoView({ block: 'start' }));
  const place = async () => (await shown.boundingBox())!.y;
  const id = await shown.getAttribute('data-id');
  const before = await place();

  await sendAs(site, 'student2', 4, 'Are you there?');
  await expect(button(page, 'New messages')).toBeVisible();
  const moved = await page.locator(`.entry[data-id="${id}"]`).boundingBox();
  expect(Math.abs(moved!.y - before)).toBeLessThan(2);
  const { unread } = await site.callAs('student', 'core_message_get_conversation_counts', {});
  expect(unread.individual).toBe(2);

  await button(page, 'New messages').click();
  await expect(button(page, 'New messages')).toBeHidden();
  await expect
    .poll(async () => {
      const counts = await site.callAs('student', 'core_message_get_conversation_counts', {});
      return counts.unread.individual;
    })
    .toBe(1);
});

test('whoever writes stays in the field, and hears what the others say', async ({ page, site }) => {
  await signIn(page, site);
  await openConversation(page, made);
  const send = button(page, 'Send');
  await form(page).fill('Tapped');
  await tap(send);
  // Somebody taps once more than needed.
  await tap(send);
  await expect(form(page)).toBeFocused();
  await page.keyboard.type('Sent by the keyboard');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Space');
  await expect(form(page)).toBeFocused();
  await expect(form(page)).toHaveValue('');

  await expect(unsent(page)).toHaveCount(0);
  await sendAs(site, 'student2', 4, 'You type fast');
  const news = page.locator('[aria-live=polite] core-message');
  await expect(news.last()).toContainText('You type fast');
  await expect(news.and(page.locator(':not([aria-live=off])'))).toHaveCount(1);
});

test('a group whose last writer is gone hides no conversation, and its name reads the same everywhere', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.route('**/webservice/**', async (route) => {
    const response = await route.fetch();
    const json = JSON.parse(await response.text(), (_, value) =>
      value?.type === 2
        ? {
            ...value,
            name: value.name.replace('Biologi 11', 'Arts &amp; crafts'),
            members: value.name === 'Biologi 11' ? [] : undefined,
          }
        : value,
    );
    await route.fulfill({ response, json });
  });
  await page.goto('/main/messages');
  await expect(row(page, 'Made Pratama')).toBeVisible();
  await button(page, /^Arts & crafts/).click();
  await expect(page.getByRole('heading', { name: 'Arts & crafts' })).toBeVisible();
});

test('unread messages are marked until somebody has seen them', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/messages');
  const tab = page.getByRole('tab', { name: 'Messages' });
  // Three conversations and two requests.
  await expect(tab).toContainText('5');
  await button(page, /^Biologi 11/).click();
  const mark = page.locator('.unread');
  await expect(mark).toHaveText('New messages');
  await expect(page.locator('.entry', { has: mark })).toContainText('Who shares a table');
  await expect.poll(() => site.calls('core_message_mark_conversation_read')).toHaveLength(1);

  await page.locator('page-addon-messages-discussion ion-back-button').click();
  await expect(tab).toContainText('4');
  await expect(button(page, 'Biologi 11')).toBeVisible();
  await sendAs(site, 'student2', 4, 'New for the list');
  await expect(row(page, 'Made Pratama')).toContainText('New for the list');
  await expect(button(page, 'Made Pratama, Unread messages: 1')).toBeVisible();
  await expect(tab).toContainText('5');

  // What shows is read, though the site is slow to tell what else there is.
  const silence = await keepSilent(page, /core_message_get_version/);
  await silence.begun;
  await button(page, /^Budi Santoso/).click();
  await form(page).waitFor();
  await page.locator('page-addon-messages-discussion ion-back-button').click();
  await expect.poll(() => site.calls('core_message_mark_conversation_read')).toHaveLength(2);
  await silence.end();
  await expect(tab).toContainText('4');
});

test('whoever comes back sees what came meanwhile', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/messages');
  await button(page, 'Made Pratama').click();
  await form(page).waitFor();
  // The conversation and the list lie below the profile.
  await page.locator('.who').click();
  await page.getByRole('button', { name: 'Message' }).waitFor();
  await sendAs(site, 'student2', 4, 'Where are you?');
  await site.callAs('student2', 'core_message_block_user', { userid: 4 });

  const back = page.locator('.ion-page:not(.ion-page-hidden) > ion-header ion-back-button').last();
  await back.click();
  await expect(page.locator('.entry', { hasText: 'Where are you?' })).toContainText('New messages');
  await expect(page.locator('page-addon-messages-discussion ion-footer')).toContainText(
    "You can't write to this person.",
  );
  await sendAs(site, 'student3', 4, 'For the list');
  await back.click();
  await expect(page.locator('addon-messages-row', { hasText: 'For the list' })).toBeVisible();
});

test('people in the list are written to while the site can’t be reached', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/messages');
  await row(page, 'Maria Simbolon').waitFor();
  await site.setUnreachable(true);
  await row(page, 'Maria Simbolon').click();
  await expect(page.getByRole('heading', { name: 'Maria Simbolon' })).toBeVisible();
  await expect(button(page, 'Try again')).toBeVisible();
  await write(page, 'Written on the train');
  await expect(unsent(page)).toHaveCount(1);
  await expect(button(page, 'Try again')).toBeVisible();

  // The newest message stands first, also when it still waits.
  const people = page.locator('section').last().locator('addon-messages-row');
  await page.goto('/main/messages');
  await expect(people.first()).toContainText('Written on the train');
  await people.first().click();
  await site.setUnreachable(false);
  // The app may be faster.
  await button(page, 'Try again')
    .click({ timeout: 2000 })
    .catch(() => undefined);
  await expect(unsent(page)).toHaveCount(0);
  await expect.poll(async () => (await texts(page)).length).toBeGreaterThan(1);
});

test('a conversation is muted and marked as a favourite; a group shows its members', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await openConversation(page, made);
  for (const [action, mark] of [
    ['Mute', 'Muted'],
    ['Add to favourites', 'Favourites'],
  ]) {
    await button(page, 'Options').click();
    await page.getByRole('menuitem', { name: action }).click();
    await expect(page.locator('.who').getByRole('img', { name: mark })).toBeVisible();
  }
  await page.goto('/main/messages');
  await expect(page.locator('addon-messages-row').first()).toContainText('Made Pratama');

  await button(page, /^Biologi 11/).click();
  await page.locator('.who').click();
  const group = page.locator('page-addon-messages-conversation-info');
  await group.getByRole('button', { name: 'Made Pratama' }).click();
  await expect(page.getByRole('heading', { name: 'Made Pratama' })).toBeVisible();
});

test('a member of a group found by a search is written to, in wide windows, too', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.setViewportSize({ width: 1280, height: 800 });
  await page.goto('/main/messages/search');
  const field = page.getByRole('searchbox');
  await field.fill('shares a table');
  await field.press('Enter');
  await page.getByText('with me for the report?').first().click();
  await page.locator('.who', { hasText: 'Biologi 11' }).click();
  const group = page.locator('page-addon-messages-conversation-info');
  await group.getByRole('button', { name: 'Made Pratama' }).click();
  await expect(page.getByRole('heading', { name: 'Made Pratama' })).toBeVisible();
});

test('a refused text returns to the form, and typed text is text', async ({ page, site }) => {
  await signIn(page, site);
  await openConversation(page, made);
  await site.fail('core_message_send_message', 'toofast', { message: 'Slow down, please.' });
  await write(page, 'a < b & <i>c</i>');
  await page.getByRole('alertdialog').getByText('Slow down, please.').waitFor();
  await page.getByRole('alertdialog').getByRole('button').click();
  await expect(form(page)).toHaveValue('a < b & <i>c</i>');
  await button(page, 'Send').click();
  await expect.poll(async () => (await texts(page)).at(-1)).toBe('a < b & <i>c</i>');
  await expect(unsent(page)).toHaveCount(0);
  expect((await texts(page)).at(-1)).toBe('a < b & <i>c</i>');

  // The next text doesn't overtake one that is refused for a moment.
  await site.fail('core_message_send_message', 'toofast', { message: 'Slow down, please.' });
  const silence = await keepSilent(page, /core_message_send_message/);
  await write(page, 'Knock, knock.');
  await write(page, 'You have to ask who is there.');
  await silence.end();
  await page.getByRole('alertdialog').getByRole('button').click();
  await expect(form(page)).toHaveValue('Knock, knock.\nYou have to ask who is there.');
  await expect(page.getByRole('alertdialog')).toHaveCount(0);

  // What wasn't sent is still there the next time, and the list tells of it.
  await form(page).fill('Half a sen');
  await page.reload();
  await expect(form(page)).toHaveValue('Half a sen');
  await page.goto('/main/messages');
  await expect(row(page, 'Made Pratama')).toContainText(/Draft:\s*Half a sen/);

  // Whoever types as soon as they see the field has both.
  await page.evaluate(() => {
    const observer = new MutationObserver(() => {
      const field = document.querySelector<HTMLElement>('core-send-message-form textarea');
      if (field) {
        observer.disconnect();
        field.focus();
        document.execCommand('insertText', false, 'Quick!');
      }
    });
    observer.observe(document.body, { childList: true, subtree: true });
  });
  await row(page, 'Made Pratama').click();
  await expect(form(page)).toHaveValue('Half a sen\nQuick!');
});

test('what stands between two people is said below their conversation', async ({ page, site }) => {
  await signIn(page, site);
  const footer = page.locator('page-addon-messages-discussion ion-footer');
  const expected: [number, string][] = [
    [28, 'You have blocked this person.'],
    [32, "You can't write to this person."],
    [11, 'Only contacts can write to Kartika Sari.'],
    [12, "Wayan Sudarma hasn't answered yet."],
    [9, 'Dewi Lestari would like to be one of your contacts'],
  ];
  for (const [userId, text] of expected) {
    await page.goto(`/main/messages/discussion/user/${userId}`);
    await expect(footer).toContainText(text);
  }
  await button(page, 'Accept and add to contacts').click();
  await form(page).waitFor();
  // Below it, nothing takes letters.
  await expect(page.getByRole('dialog', { name: 'Sending' })).toHaveCount(0);
  await write(page, 'Hello Dewi!');
  await expect(page.getByText('Hello Dewi!')).toBeVisible();
  await expect(unsent(page)).toHaveCount(0);

  await button(page, 'Options').click();
  await page.getByRole('menuitem', { name: 'Block' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Block' }).click();
  await expect(footer).toContainText('You have blocked this person.');
});

test('a text to somebody who has just blocked one stays in reach', async ({ page, site }) => {
  await signIn(page, site);
  await openConversation(page, made);
  await form(page).fill('See you < eight?');
  const refusal = page.getByRole('alertdialog');
  await page.addLocatorHandler(refusal, () => refusal.getByRole('button').click());
  await site.callAs('student2', 'core_message_block_user', { userid: 4 });
  // The app may hear of it first.
  await button(page, 'Send')
    .click({ timeout: 3000 })
    .catch(() => undefined);
  await button(page, 'Show what I wrote').waitFor();

  await page.reload();
  await button(page, 'Show what I wrote').click();
  await expect(page.locator('ion-modal')).toContainText('See you < eight?');
  await site.callAs('student2', 'core_message_unblock_user', { userid: 4 });
  await page.removeLocatorHandler(refusal);
  await page.reload();
  await expect(form(page)).toHaveValue('See you < eight?');
});

test('messages are deleted one by one, for oneself or for everybody', async ({ page, site }) => {
  await signIn(page, site, 'teacher');
  await page.goto('/main/messages');
  await button(page, /^Biologi 11/).click();
  await page.locator('core-message', { hasText: 'Done.' }).waitFor();
  await button(page, 'Options').click();
  await page.getByText('Choose messages to delete').click();
  const entry = page.locator('.entry', { hasText: 'Me please!' });
  await entry.getByRole('button', { name: 'Delete message' }).click();
  // Meanwhile the list moves.
  const { conversations } = await site.callAs('student2', 'core_message_get_conversations', {
    types: [2],
    favourites: false,
    limitfrom: 0,
    limitnum: 1,
  });
  await site.callAs('student2', 'core_message_send_group_message', {
    conversationid: conversations[0].id,
    text: 'One more',
    clientid: 'x',
  });
  await expect(page.getByText('One more')).toBeVisible();
  await page.getByRole('alertdialog').getByText('Delete it for everybody').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  await expect(entry).toHaveCount(0);
  await expect(page.locator('core-message')).toHaveCount(11);
  const { messages } = await site.callAs('student', 'core_message_get_conversation_messages', {
    conversationid: conversations[0].id,
    limitfrom: 0,
    limitnum: 50,
  });
  expect(messages).toHaveLength(11);
});

test('search finds people and messages, and goes on with the text shown', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/messages/search');
  const field = page.getByRole('searchbox').or(page.getByRole('textbox', { name: 'Search' }));
  await field.fill('ma');
  await field.press('Enter');
  await expect(page.getByRole('heading', { name: 'Contacts' })).toBeVisible();
  await expect(button(page, 'Made Pratama')).toBeVisible();

  // People type on while the site searches, and see what the last text has found.
  const silence = await keepSilent(page, /core_message_search_users.*"ratna"/);
  await field.fill('ratna');
  await field.press('Enter');
  await silence.begun;
  await field.fill('ma');
  await field.press('Enter');
  await expect(button(page, 'Made Pratama')).toBeVisible();
  await silence.end();
  await expect(button(page, 'Ratna Wulandari')).toBeHidden();

  await site.fail('core_message_search_users', 'servererror');
  await field.fill('x');
  await field.press('Enter');
  await page.getByRole('alertdialog').getByRole('button').click();
  await button(page, 'Load more').click();
  await expect.poll(async () => (await site.calls('core_message_search_users')).length).toBe(5);
  const calls = await site.calls('core_message_search_users');
  expect(calls.at(-1)!.params).toMatchObject({ search: 'ma' });

  await button(page, 'Made Pratama').click();
  await form(page).waitFor();
  await expect(page.getByRole('heading', { name: 'Made Pratama' })).toBeVisible();

  // Where there is room, the row of the open conversation stays marked.
  await page.setViewportSize({ width: 1000, height: 800 });
  await page.goto('/main/messages/search');
  await field.fill('made');
  await field.press('Enter');
  await form(page).waitFor();
  await page.getByRole('button', { name: 'Options' }).last().click();
  await page.getByRole('menuitem', { name: 'Block' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Block' }).click();
  const open = row(page, 'Made Pratama').locator('[aria-current=page]');
  await expect(open.getByRole('img', { name: 'Blocked' })).toBeVisible();
});

test.describe('On a site without conversations', () => {
  test('people write to each other all the same', async ({ page, demoSites, site }) => {
    const { DemoSiteControl: Control } = await import('../demo-site/control.ts');
    const oldSite = new Control(`${demoSites.current}/old-${site.url.split('/').at(-1)}`);
    await oldSite.configure({ release: '3.5' });
    await signIn(page, oldSite);
    await page.setViewportSize({ width: 1280, height: 800 });
    await page.goto('/main/messages');
    // The first one opens by itself.
    await expect(form(page)).toBeVisible();
    await row(page, 'Lia Marlina').click();
    await expect(page.getByRole('heading', { name: 'Lia Marlina' })).toBeVisible();
    await write(page, 'Hi Lia');
    await expect(page.getByText('Got it, thanks!').last()).toBeVisible();
    await expect(row(page, 'Lia Marlina')).toContainText('Got it, thanks!');

    // Of what somebody has sent, nothing was read before.
    const unread = async () => {
      const { discussions } = await oldSite.callAs('student', 'core_message_get_discussions', {});
      return discussions.find(({ userid }) => userid === 6)!;
    };
    const { fullname, unread: isUnread } = await unread();
    expect(isUnread).toBe(true);
    await row(page, fullname).click();
    await expect.poll(async () => (await unread()).unread).toBe(false);

    await page.getByRole('button', { name: 'Contacts' }).click();
    await expect(page.getByRole('heading', { name: /^Blocked/ })).toBeVisible();
  });
});

test('settings are saved one by one, and move back when they can’t be', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/messages/message-settings');
  await page.getByRole('radio', { name: 'My contacts only' }).click();
  const preferences = () => site.callAs('student', 'core_user_get_preferences', {});
  await expect.poll(async () => (await preferences())['message_blocknoncontacts']).toBe('1');

  const ways = async () => (await preferences())['message_provider_tavrek_instantmessage_enabled'];
  for (const [name, others] of [
    ['E-mail', 'popup,airnotifier'],
    ['On the site', 'airnotifier'],
    ['On devices', 'none'],
  ]) {
    await page.getByRole('switch', { name }).click();
    await expect.poll(ways).toBe(others);
    await expect(page.getByRole('switch', { name })).toBeEnabled();
  }

  // What is read while something is saved knows nothing of it.
  await site.delay('core_user_update_preferences', 7000);
  await page.getByRole('switch', { name: 'E-mail' }).click();
  await expect.poll(ways).toBe('email');
  await expect(page.getByRole('switch', { name: 'E-mail' })).toBeChecked();

  await site.fail('core_user_update_preferences', 'nopermissions');
  await page.getByRole('switch', { name: 'E-mail' }).click();
  await page.getByRole('alertdialog').getByRole('button').click();
  await expect(page.getByRole('switch', { name: 'E-mail' })).toBeChecked();
});
