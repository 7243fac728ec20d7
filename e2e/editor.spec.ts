import type { Page } from '@playwright/test';

import { readKept } from './support/kept.ts';
import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

declare const tavrekServices: {
  CoreConfig: { set(key: string, value: number): Promise<void> };
};

const open = async (page: Page) => {
  await page.goto('/gallery/editor');
  const text = page.getByRole('textbox', { name: 'Write your answer' });
  await text.waitFor();

  return text;
};

/** What the form holds, read by the names of its fields. */
const send = async (page: Page): Promise<Record<string, string>> => {
  await page.getByRole('button', { name: 'Send' }).click();

  return JSON.parse((await page.locator('#data').textContent())!);
};

test('a text gets its formatting, and stands in the form as a field', async ({ page }) => {
  const text = await open(page);
  const tool = (name: string) =>
    page.getByRole('toolbar').first().getByRole('button', { name, exact: true });
  const { course } = await send(page);
  expect(course).toContain('<details><summary>A hint</summary>');

  await text.click();
  await tool('Heading').click();
  await page.keyboard.type('Water');
  await page.keyboard.press('Enter');
  await page.keyboard.type('It ');
  await page.keyboard.press('ControlOrMeta+b');
  await page.keyboard.type('boils');
  await page.keyboard.press('Enter');
  await tool('Bulleted list').click();
  await page.keyboard.type('hot');
  await page.keyboard.press('Enter');
  await page.keyboard.type('wet');
  expect(await send(page)).toEqual({
    essay: '<h3>Water</h3><p>It <strong>boils</strong></p><ul><li>hot</li><li>wet</li></ul>',
    course,
  });

  // A word more here and there changes nothing else in a long text.
  for (const place of ['Where does it come from?', 'Siti', '78 °C']) {
    await page.getByText(place, { exact: true }).click();
    await page.keyboard.press('End');
    await page.keyboard.type('+');
  }
  const withoutLineEnds = (html: string) => html.replaceAll('>\n<', '><');
  expect(withoutLineEnds((await send(page))['course'])).toBe(
    withoutLineEnds(course)
      .replace('come from?', 'come from?+')
      .replace('</a>.', '</a>.+')
      .replace('78 °C', '78 °C+'),
  );

  // Who jumps to the beginning right after a click writes there.
  await page.getByText('It boils').click();
  await page.keyboard.press('ControlOrMeta+Home', { delay: 50 });
  await page.keyboard.type('Hot ', { delay: 50 });
  await expect(text).toHaveText(/^Hot Water/);

  await text.press('ControlOrMeta+a');
  await text.press('Delete');
  expect((await send(page))['essay']).toBe('');
});

test('links, tables and pasted markup', async ({ page }) => {
  const text = await open(page);
  const tools = page.getByRole('toolbar').first();
  await text.click();
  // The Tab key leads from the text to its tools, and the arrows from tool to tool.
  await page.keyboard.press('Tab');
  await expect(tools.getByRole('button', { name: 'Bold' })).toBeFocused();
  await page.keyboard.press('ArrowRight');
  await expect(tools.getByRole('button', { name: 'Italic' })).toBeFocused();

  await tools.getByRole('button', { name: 'Link' }).click();
  await page.getByRole('alertdialog').getByRole('textbox').fill('school.example/a');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(text.getByRole('link')).toHaveText('school.example/a');
  await expect(text).toBeFocused();

  await page.keyboard.press('Enter');
  await tools.getByRole('button', { name: 'Picture' }).click();
  const question = page.getByRole('alertdialog');
  await question.getByRole('textbox').fill('school.example/a.png');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(question).toContainText('What does it show?');
  await question.getByRole('textbox').fill('A mangrove');
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(text.getByRole('img', { name: 'A mangrove' })).toBeAttached();
  await expect(text).toBeFocused();

  await page.keyboard.press('Enter');
  await tools.getByRole('button', { name: 'Table', exact: true }).click();
  await page.keyboard.type('Day');
  await tools.getByRole('button', { name: 'Add a row' }).click();
  await tools.getByRole('button', { name: 'Delete this column' }).click();
  await expect(text.getByRole('row')).toHaveCount(4);

  await text.press('ControlOrMeta+End');
  await text.evaluate((element) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData(
      'text/html',
      '<p onclick="go()">Pasted <b>text</b><img src="x" onerror="go()"><script>go()</script></p>',
    );
    element.dispatchEvent(
      new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
    );
  });
  await expect(text).toContainText('Pasted text');
  const { essay } = await send(page);
  expect(essay).toContain(
    '<p><a href="https://school.example/a">school.example/a</a></p>' +
      '<p><img src="https://school.example/a.png" alt="A mangrove"></p><table>',
  );
  expect(essay).toContain('Pasted <b>text</b>');
  expect(essay).not.toContain('go()');
});

test('those who switch formatting off write into a plain field', async ({ page }) => {
  await page.goto('/gallery/people');
  await page.getByText('People').waitFor();
  await page.evaluate(() => tavrekServices.CoreConfig.set('CoreSettingsRichTextEditor', 0));
  const text = await open(page);
  await expect(page.getByRole('toolbar')).toHaveCount(0);
  await text.fill('a < b\n\nc');
  expect((await send(page))['essay']).toBe('<p>a &lt; b</p><p>c</p>');
});

test('what somebody wrote survives the page, until it was sent', async ({ page, site }) => {
  await signIn(page, site);
  let text = await open(page);
  await text.click();
  await page.keyboard.type('Steam rises');
  await expect(text).toHaveText('Steam rises');
  // No question, no last word: as when the browser is killed.
  await page.goto('about:blank').catch(() => {});
  page.on('dialog', (dialog) => void dialog.accept());

  text = await open(page);
  await expect(text).toHaveText('Steam rises');
  const draft = page.getByRole('status').filter({ hasText: 'unsent draft' });
  await draft.getByRole('button', { name: 'Start without it' }).click();
  await expect(text).toHaveText('');
  await draft.getByRole('button', { name: 'Use draft' }).click();
  await expect(text).toHaveText('Steam rises');

  expect((await send(page))['essay']).toBe('<p>Steam rises</p>');
  await expect(draft).toHaveCount(0);
  text = await open(page);
  await expect(page.getByRole('toolbar').first()).toBeVisible();
  await expect.poll(() => readKept(page)).not.toContain('Steam rises');
  await expect(text).toHaveText('');
});
