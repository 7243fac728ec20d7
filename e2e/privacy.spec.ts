import { signIn } from './support/sign-in.ts';
import { expect, test } from './support/test.ts';

test('somebody asks for their data, and takes it back', async ({ page, site }) => {
  await signIn(page, site);
  await page.goto('/main/home/dataprivacy');
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await button('New request').click();
  await page.getByRole('textbox', { name: 'Comments' }).fill('Please include my essays.');

  // What was written isn't lost by a tap on "Close", by a lost answer or a refusal, and arrives once.
  await button('Close').click();
  await button('Cancel').click();
  await site.drop('core_dataprivacy_create_request', { afterWork: true });
  await button('Send').click();
  await expect(page.getByText('Please include my essays.')).toHaveCount(1);
  if (await button('OK').isVisible()) {
    await button('OK').click();
    await button('Send').click();
  }
  const newest = page.locator('section').first();
  await expect(newest).toContainText('Please include my essays.');
  const { requests } = await site.callAs('student', 'core_dataprivacy_get_requests', {});
  expect(requests).toHaveLength(12);

  await newest.getByRole('button', { name: 'Take it back' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Take it back' }).click();
  await expect(newest).toContainText('Taken back');
});

test('a link leads to the form for a message, for those who may write one', async ({
  page,
  site,
}) => {
  await signIn(page, site);
  await page.goto('/main/home/dataprivacy;createType=3');
  await page.getByRole('textbox', { name: 'Message' }).fill('Who reads my posts?');
  await page.getByRole('button', { name: 'Send', exact: true }).click();
  await expect(page.getByText('Your request was sent.')).toBeVisible();
});
