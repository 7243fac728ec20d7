import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import type { OfflineFeature } from './offline-features.ts';

/** How many marks say that something isn't on the site, also below a message that somebody hasn't closed yet. */
const countMarks = (page: Page) =>
  page
    .getByRole('img', { name: /^(Not sent yet|Being sent|Not accepted)$/, includeHidden: true })
    .count();

/** The comments on an item of the gallery. What waits stays in the message box. */
const onComments = (itemid: number) => ({
  async open(page: Page) {
    const address = `comments/course/2/local_tryout/${itemid};area=picture`;
    if (!page.url().endsWith(address)) {
      await page.goto(`/main/more/${address}`);
    }
    await page.locator('#viewer-footer').waitFor();
  },
  async synchronise(page: Page) {
    await closeMessage(page);
    if (await page.locator('.conversation core-notice').isVisible()) {
      await synchroniseInMenu(page);
    }
  },
});

/** Has the menu of the page shown send what waits. It may be sent at this very moment. */
export async function synchroniseInMenu(page: Page): Promise<void> {
  const timeout = 2000;
  await page
    .locator('ion-header')
    .getByRole('button', { name: 'Options' })
    .filter({ visible: true })
    .click({ timeout })
    .then(() => page.getByRole('menuitem', { name: 'Synchronise now' }).click({ timeout }))
    .catch(() => page.keyboard.press('Escape'));
}

const comment: OfflineFeature<string> = {
  ...onComments(3),
  name: 'a comment',
  target: 'core_comment_add_comment',
  work: 'Crabs < 3 cm & more',
  changed: 'Crabs < 4 cm & more',
  fill: (page, text) => page.getByRole('textbox', { name: 'Write a comment' }).fill(text),
  send: (page) => page.getByRole('button', { name: 'Send' }).click(),
  shown: (page) => page.locator('core-message').getByText(comment.work),
  // While it is being sent, it shows without the notice.
  unsent: (page) =>
    page.locator('core-unsent-notices:has(core-notice) ~ core-message core-not-sent').count(),
  onSite: async (site) => (await commentsOf(site, 3)).map(({ content }) => plain(content)),
};

const deletedComment: OfflineFeature<string> = {
  ...onComments(1),
  name: 'the deletion of a comment',
  target: 'core_comment_delete_comment',
  work: 'And a towel, Made.',
  fill: async () => {},
  async send(page) {
    const bubble = page.locator('core-message', { hasText: deletedComment.work });
    const button = bubble.getByRole('button', { name: 'Delete' });
    if (!(await button.isVisible())) {
      await page.getByRole('button', { name: 'Choose what to delete' }).click();
    }
    await button.click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  },
  unsent: (page) => page.getByText('Waiting to be deleted').count(),
  async onSite(site) {
    const left = (await commentsOf(site, 1)).map(({ content }) => plain(content));
    return [deletedComment.work].filter((text) => !left.includes(text));
  },
};

const note: OfflineFeature<string> = {
  name: 'a note about somebody',
  who: 'teacher',
  target: 'core_notes_create_notes',
  work: 'Roots < 3 cm & more',
  changed: 'Roots < 4 cm & more',
  async open(page) {
    const address = 'notes;courseId=2;userId=6';
    if (!page.url().endsWith(address)) {
      await page.goto(`/main/courses/${address}`);
    }
    // Once the note is safe, the form closes by itself.
    await page
      .locator('ion-modal')
      .waitFor({ state: 'hidden', timeout: 3000 })
      .catch(() => undefined);
    await page.locator('page-addon-notes-list-page h2').first().waitFor();
  },
  async fill(page, text) {
    const field = page.getByRole('textbox', { name: 'Note' });
    if (!(await field.isVisible())) {
      await page.getByRole('button', { name: 'Add a note' }).click();
    }
    await field.fill(text);
  },
  send: (page) => page.locator('ion-modal').getByRole('button', { name: 'Add a note' }).click(),
  async editUnsent(page) {
    await page.getByRole('button', { name: 'Edit', exact: true }).click();
    await page.getByRole('textbox', { name: 'Note' }).waitFor();
  },
  async synchronise(page) {
    await closeMessage(page);
    await synchroniseInMenu(page);
  },
  shown: (page) => page.getByText(note.work),
  unsent: (page) => page.locator('page-addon-notes-list-page core-not-sent').count(),
  async onSite(site) {
    const { coursenotes } = await site.callAs('teacher', 'core_notes_get_course_notes', {
      courseid: 2,
      userid: 6,
    });
    return coursenotes!.map(({ content }) => plain(content)).filter((text) => text.includes('<'));
  },
};

const rating: OfflineFeature<string> = {
  name: 'a rating',
  target: 'core_rating_add_rating',
  work: '3',
  changed: '4',
  async open(page) {
    if (!page.url().endsWith('/gallery/rated-items')) {
      await page.goto('/gallery/rated-items');
    }
    await page.locator('core-rating-rate button').first().waitFor();
  },
  // One tap chooses and sends.
  async fill(page, points) {
    chosenPoints.set(page, points);
  },
  async send(page) {
    const points = page
      .locator('core-rating-rate')
      .first()
      .getByText(chosenPoints.get(page)!, { exact: true });
    await points.click({ timeout: 5000 });
  },
  async synchronise(page) {
    await closeMessage(page);
    await page.getByRole('button', { name: 'Synchronise' }).click();
  },
  canGoOn: true,
  shown: (page) =>
    page.locator('core-rating-rate').first().getByRole('button', { name: '3', pressed: true }),
  unsent: countMarks,
  async onSite(site) {
    const { ratinginfo } = await site.callAs('student', 'local_tryout_get_items', {});
    return ratinginfo.ratings.flatMap(({ rating: points }) => (points ? [String(points)] : []));
  },
};
const chosenPoints = new WeakMap<Page, string>();

export const socialOfflineFeatures = [comment, deletedComment, note, rating];

async function closeMessage(page: Page): Promise<void> {
  const button = page.getByRole('alertdialog').getByRole('button', { name: 'OK' });
  if (await button.isVisible()) {
    await button.click();
  }
}

async function commentsOf(site: DemoSiteControl, itemid: number) {
  const place = { contextlevel: 'course', instanceid: 2, component: 'local_tryout', itemid };
  const { comments } = await site.callAs('student', 'core_comment_get_comments', {
    ...place,
    area: 'picture',
    page: 0,
  });

  return comments;
}

const plain = (html: string) =>
  html.replace(/&#(\d+);/g, (_, code) => String.fromCharCode(Number(code)));
