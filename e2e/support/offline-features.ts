import type { Locator, Page } from '@playwright/test';

import type { DemoSiteControl, Target } from '../../demo-site/control.ts';
import { specialStudent } from '../../demo-site/courses/special-cases.ts';
import type { SiteFile } from '../../src/services/sites/protocol.contract.ts';
import { button } from './course.ts';
import { socialOfflineFeatures, synchroniseInMenu } from './offline-social.ts';
import { press } from './controls.ts';
import { patience } from './slow-phone.ts';
import { expect } from './test.ts';

/** A kind of work that people send. Each goes through the faults of `offline-work.spec.ts`. */
export interface OfflineFeature<Work = unknown> {
  name: string;
  /** Who does it, when it isn't the usual student. */
  who?: string;
  /** The function of the site that takes new work. */
  target: Target;
  work: Work;
  /** What somebody makes of it before it is sent; absent where that can't be done. */
  changed?: Work;
  hasFiles?: boolean;
  /** Also goes through what no feature can get wrong by itself. */
  isThorough?: boolean;
  /** Opens the form, unless it is open. */
  open(page: Page): Promise<void>;
  fill(page: Page, work: Work): Promise<void>;
  /** Taps the button, and waits for nothing. */
  send(page: Page): Promise<void>;
  /** Fills the form with what waits to be sent, where it doesn't stay there. */
  editUnsent?(page: Page): Promise<void>;
  /** Sends what waits, as the user would ask for it. */
  synchronise(page: Page): Promise<void>;
  /** What tells people that the work is safe, on the screen that `open` leads to; absent where nothing does. */
  shown?(page: Page): Locator;
  /** Whether people can change it again before the site tells of it. */
  canGoOn?: boolean;
  /** How many things wait to be sent, as the screen shows them. */
  unsent(page: Page): Promise<number>;
  /** All that the site has. */
  onSite(site: DemoSiteControl): Promise<Work[]>;
}

/** What is the same for all activities: they tell themselves what waits, and offer to send it. */
const inActivity = (address: string) => ({
  async open(page: Page) {
    if (!page.url().endsWith(address)) {
      await page.goto(`/main/courses/${address}`);
    }
    await page.locator('core-course-activity .module-page').waitFor();
  },
  async synchronise(page: Page) {
    const sending = unsentWork(page).getByRole('button', { name: /^(Send now|Try again)$/ });
    if (await sending.first().isVisible()) {
      // It may be sent at this very moment.
      await sending
        .first()
        .click({ timeout: 1000 })
        .catch(() => undefined);
    }
  },
  unsent: (page: Page) => unsentWork(page).locator('core-notice').count(),
});

const unsentWork = (page: Page) => page.locator('core-course-unsent-work');

const choice: OfflineFeature<string> = {
  ...inActivity('mod_choice/2/2100'),
  name: 'a choice',
  target: 'mod_choice_answer_choice',
  work: 'Roots and mud',
  changed: 'Crabs and snails',
  fill: (page, option) => page.getByRole('radio', { name: option }).click(),
  send: (page) => page.getByRole('button', { name: 'Save my choice' }).click(),
  canGoOn: true,
  shown: (page) => page.getByRole('radio', { name: 'Roots and mud', checked: true }),
  async onSite(site) {
    const { options } = await site.callAs('student', 'mod_choice_get_choice', { cmid: 2100 });
    return options.filter(({ checked }) => checked).map(({ text }) => text);
  },
};

const survey: OfflineFeature<string> = {
  ...inActivity('mod_survey/2/2202'),
  name: 'a survey',
  target: 'mod_survey_submit_answers',
  work: 'Bring a second pair of shoes.',
  fill: (page, text) => page.getByRole('textbox').fill(text),
  send: (page) => page.getByRole('button', { name: 'Submit' }).click(),
  async onSite(site) {
    // Nobody can answer twice.
    const { surveydone } = await site.callAs('student', 'mod_survey_get_survey', { cmid: 2202 });
    return surveydone ? [this.work] : [];
  },
};

const inFeedback = inActivity('mod_feedback/11/1900');
/** The first of three pages. */
const feedback: OfflineFeature<string> = {
  ...inFeedback,
  name: 'a page of a feedback',
  target: 'mod_feedback_process_page',
  work: 'In a jar',
  async open(page) {
    if (!page.url().includes('/form')) {
      await inFeedback.open(page);
    }
  },
  async fill(page, text) {
    await page.getByRole('button', { name: 'Give your feedback' }).click();
    await page.getByRole('radio', { name: 'All the way to the bridge' }).click();
    await page.getByRole('textbox').fill(text);
  },
  send: (page) => page.getByRole('button', { name: 'Next' }).click(),
  async onSite(site) {
    const { answers } = await site.callAs('student', 'mod_feedback_get_unfinished_response', {
      feedbackid: 1,
    });
    return 102 in answers ? [String(answers[102])] : [];
  },
};

const inLesson = inActivity('mod_lesson/11/1301');
/** The second page of a lesson that goes on without a connection. */
const lesson: OfflineFeature<string> = {
  ...inLesson,
  name: 'an answer in a lesson',
  target: 'mod_lesson_process_page',
  work: 'A kingfisher',
  async open(page) {
    if (!page.url().includes('/player')) {
      await inLesson.open(page);
    }
  },
  async fill(page, option) {
    await page.getByRole('button', { name: 'Start' }).click();
    await page.getByRole('button', { name: 'Get in' }).click();
    await page.getByRole('radio', { name: option }).click();
  },
  send: (page) => page.getByRole('button', { name: 'Answer' }).click(),
  async onSite(site) {
    const { access } = await site.callAs('student', 'mod_lesson_get_lesson', { cmid: 1301 });
    const answers = access.open?.steps.slice(1) ?? [];
    return answers.map(({ given }) => (given.answerids?.[0] === 20200 ? this.work : 'another'));
  },
};

const inQuiz = inActivity('mod_quiz/8/1112');
/** Somebody submits what they had forgotten. */
const quiz: OfflineFeature<string> = {
  ...inQuiz,
  name: 'a quiz',
  who: specialStudent.username,
  target: 'mod_quiz_process_attempt',
  work: 'finished',
  async open(page) {
    if (page.url().includes('/player')) {
      // Once the attempt is submitted, the app goes back by itself, which would end any other way out.
      await page.waitForURL('**/1112', { timeout: 10_000 }).catch(() => undefined);
    }
    await inQuiz.open(page);
  },
  async fill(page) {
    await page.getByRole('button', { name: 'Continue your attempt' }).click();
    await page.getByRole('heading', { name: 'Summary of your attempt' }).waitFor();
  },
  send: (page) => page.getByRole('button', { name: 'Submit all and finish' }).click(),
  shown: (page) => page.locator('addon-mod-quiz-attempt-state').getByText('Finished'),
  async onSite(site) {
    const { attempts } = await site.callAs(this.who!, 'mod_quiz_get_quiz', { cmid: 1112 });
    return attempts.map(({ state }) => state).filter((state) => state === 'finished');
  },
};

/** What somebody has written, with the names and contents of the files. */
interface TextWithFiles {
  text: string;
  files: Record<string, string>;
}

const files = { 'notes.txt': 'Roots, salt, crabs', 'table é.txt': '1;2;3' };

/** Attaches these files, and takes out the others. */
async function putFiles(page: Page, wanted: TextWithFiles['files']): Promise<void> {
  const list = page.locator('core-attachments');
  for (const name of Object.keys(files).filter((name) => !(name in wanted))) {
    const removal = list.getByRole('button', { name: `Delete: ${name}` });
    if (await removal.count()) {
      await removal.click();
      // People are asked only about what the site has already.
      const confirmation = page.getByRole('alertdialog').getByRole('button', { name: 'Delete' });
      await confirmation.click({ timeout: 1000 }).catch(() => undefined);
      await removal.waitFor({ state: 'detached' });
    }
  }
  for (const [name, content] of Object.entries(wanted)) {
    const inForm = list.getByText(name);
    if (await inForm.count()) {
      continue;
    }
    const file = { name, mimeType: 'text/plain', buffer: Buffer.from(content) };
    const choosing = page.waitForEvent('filechooser');
    await page.getByRole('button', { name: 'Add a file' }).click();
    await (await choosing).setFiles(file);
    await inForm.first().waitFor();
  }
}

/** What the site has, as people have written it. */
const worksOf = (
  site: DemoSiteControl,
  items: { text: string; files: SiteFile[] }[],
): Promise<TextWithFiles[]> =>
  Promise.all(
    items.map(async ({ text, files }) => ({
      text: withoutTags(text),
      files: await contentsOf(site, files),
    })),
  );

const withoutTags = (html: string) => html.replace(/<.*?>/g, '');

/** What people write in an editor of its own, for a list that shows it with what waits. */
function writtenItem(
  place: Pick<OfflineFeature, 'open' | 'synchronise'>,
  form: { editor: string; begin: string; title: [field: string, title: string]; text: string },
) {
  const editor = (page: Page) => page.locator(form.editor).filter({ visible: true });

  return {
    async open(page: Page) {
      // Once the item is safe, the editor closes by itself.
      await editor(page)
        .waitFor({ state: 'hidden', timeout: 3000 * patience })
        .catch(() => undefined);
      await place.open(page);
    },
    async fill(page: Page, { text, files }: TextWithFiles) {
      const [field, title] = form.title;
      if (!(await editor(page).isVisible())) {
        await page.getByRole('button', { name: form.begin }).click();
        await editor(page).getByRole('textbox', { name: field }).fill(title);
      }
      await editor(page).getByRole('textbox', { name: form.text }).fill(text);
      await putFiles(page, files);
    },
    send: (page: Page) => page.getByRole('button', { name: 'Save' }).click(),
    async editUnsent(page: Page) {
      await page.getByRole('button', { name: 'Edit', exact: true }).click();
      await editor(page).waitFor();
    },
    async synchronise(page: Page) {
      await this.open(page);
      await place.synchronise(page);
    },
    unsent: (page: Page) => page.locator('core-not-sent').filter({ visible: true }).count(),
  };
}

const tryout: OfflineFeature<TextWithFiles> = {
  name: 'the form of the gallery',
  target: 'local_tryout_add_work',
  work: { text: 'Mangroves hold the coast together.', files },
  changed: { text: 'Mangroves hold the coast together, and feed its people.', files },
  hasFiles: true,
  isThorough: true,

  async open(page) {
    const button = page.getByRole('button', { name: 'Send' });
    if (!(await button.isVisible())) {
      await page.goto('/gallery/unsent-work');
      await button.waitFor();
    }
  },
  async fill(page, { text, files }) {
    await page.getByRole('textbox', { name: 'Text' }).fill(text);
    await putFiles(page, files);
  },
  send: (page) => page.getByRole('button', { name: 'Send' }).click(),
  async editUnsent(page) {
    await page.getByRole('button', { name: 'Edit', exact: true }).click();
    await page.locator('core-attachments').getByText('table é.txt').first().waitFor();
  },
  synchronise: (page) => page.getByRole('button', { name: 'Synchronise' }).click(),
  unsent: (page) => page.locator('#unsent .text').count(),
  async onSite(site) {
    const { works } = await site.callAs('student', 'local_tryout_get_works', {});

    return worksOf(site, works);
  },
};

const editor = (page: Page) => page.locator('page-addon-mod-assign-edit').filter({ visible: true });

const inAssignment = inActivity('mod_assign/3/1000');
const assignment: OfflineFeature<TextWithFiles> = {
  ...inAssignment,
  name: 'an assignment',
  target: 'mod_assign_save_submission',
  work: { text: 'I sat beside the ice man.', files },
  changed: { text: 'I sat beside the ice man, and he gave me a piece.', files },
  hasFiles: true,
  async open(page) {
    // Once the work is safe, the editor closes by itself.
    await editor(page)
      .waitFor({ state: 'hidden', timeout: 3000 * patience })
      .catch(() => undefined);
    await inAssignment.open(page);
  },
  /** The editor that closes is still in sight while the page behind it tells already what waits. */
  editUnsent: (page) => editor(page).waitFor({ state: 'hidden' }),
  unsent: (page) => unsentWork(page).locator('core-notice').filter({ visible: true }).count(),
  async fill(page, work) {
    if (!(await editor(page).isVisible())) {
      await page
        .getByRole('button', { name: /^(Start|Edit) your work$/ })
        .filter({ visible: true })
        .click();
    }
    await editor(page).getByRole('textbox', { name: 'Text' }).fill(work.text);
    await putFiles(page, work.files);
  },
  async send(page) {
    await page.getByRole('button', { name: 'Save', exact: true }).click();
    // The app asks before it sends files, unless there is no connection.
    const question = page.getByRole('alertdialog').getByRole('button', { name: 'Send' });
    await question.click({ timeout: 1500 * patience }).catch(() => undefined);
  },
  canGoOn: true,
  shown: (page) => page.getByText('I sat beside the ice man.'),
  async onSite(site) {
    const { lastattempt } = await site.callAs('student', 'mod_assign_get_submission_status', {
      assignid: 1,
    });
    const plugins = lastattempt?.submission?.plugins ?? [];
    const text = plugins.find(({ type }) => type === 'onlinetext')?.text ?? '';
    const given = plugins.find(({ type }) => type === 'file')?.files ?? [];

    return worksOf(site, text ? [{ text, files: given }] : []);
  },
};

const IN_FORUM = 12;
const openForm = (page: Page) => page.locator('addon-mod-forum-post-form');

const forumPost: OfflineFeature<TextWithFiles> = {
  name: 'a reply in a forum',
  target: 'mod_forum_add_discussion_post',
  work: { text: 'I found the hat.', files },
  changed: { text: 'I found the hat, and the monkey.', files: {} },
  hasFiles: true,
  async open(page) {
    const address = `mod_forum/2/2800/${IN_FORUM}`;
    if (!page.url().includes(address)) {
      await page.goto(`/main/courses/${address}`);
    }
    await page.locator('addon-mod-forum-post').first().waitFor();
  },
  async fill(page, { text, files }) {
    if (!(await openForm(page).isVisible())) {
      await page.getByRole('button', { name: 'Reply' }).first().click();
    }
    await openForm(page).getByRole('textbox', { name: 'Write your reply' }).fill(text);
    const adding = openForm(page).getByRole('button', { name: 'Add files' });
    if (await adding.isVisible()) {
      await adding.click();
    }
    await putFiles(page, files);
  },
  send: (page) =>
    openForm(page)
      .getByRole('button', { name: /^(Post|Save)$/ })
      .click(),
  async editUnsent(page) {
    const own = page.locator('addon-mod-forum-post').filter({ hasText: 'I found the hat.' });
    await own.getByRole('button', { name: 'Options' }).click();
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await openForm(page).waitFor();
  },
  canGoOn: true,
  async synchronise(page) {
    const sending = page
      .getByRole('button', { name: /^(Send now|Try again)$/ })
      .filter({ visible: true })
      .first();
    if (await sending.isVisible()) {
      // It may be sent at this very moment.
      await sending.click({ timeout: 1000 }).catch(() => undefined);
    }
  },
  unsent: (page) => page.locator('addon-mod-forum-post.is-unsent').count(),
  shown: (page) => page.getByText('I found the hat.'),
  async onSite(site) {
    const discussion = { discussionid: IN_FORUM };
    const { posts } = await site.callAs('student', 'mod_forum_get_discussion_posts', discussion);
    const own = posts.filter(({ author }) => author.id === 4);

    return worksOf(
      site,
      own.map(({ message, attachments }) => ({ text: message, files: attachments })),
    );
  },
};

/** All entries of the database. */
const INTERVIEWS = {
  databaseid: 2,
  groupid: 0,
  page: 0,
  perpage: 25,
  sort: 0,
  order: 'DESC',
} as const;

const databaseEntry: OfflineFeature<TextWithFiles> = {
  ...writtenItem(inActivity('mod_data/11/1601'), {
    editor: 'page-addon-mod-data-edit',
    begin: 'New entry',
    title: ['Who', 'Mr Ujang'],
    text: 'What they told us',
  }),
  name: 'an entry of a database',
  target: 'mod_data_add_entry',
  work: { text: 'Ask the ferryman.', files: { 'notes.txt': files['notes.txt'] } },
  changed: { text: 'Ask the ferryman at noon.', files: {} },
  hasFiles: true,
  canGoOn: true,
  shown: (page) => page.getByText('Mr Ujang'),
  async onSite(site) {
    const { entries } = await site.callAs('student', 'mod_data_get_entries', INTERVIEWS);
    const added = entries.filter(({ contents }) => contents[0].value === 'Mr Ujang');

    return worksOf(
      site,
      added.map(({ contents }) => ({
        text: String(contents[3].value),
        files: contents.flatMap((content) => content.files),
      })),
    );
  },
};

const glossaryEntry: OfflineFeature<TextWithFiles> = {
  ...writtenItem(inActivity('mod_glossary/11/1500'), {
    editor: 'page-addon-mod-glossary-edit',
    begin: 'New entry',
    title: ['Word', 'Jetty'],
    text: 'What it means',
  }),
  name: 'an entry of a glossary',
  target: 'mod_glossary_add_entry',
  work: { text: 'Where the boats are tied.', files },
  changed: { text: 'Where the boats wait.', files: {} },
  hasFiles: true,
  canGoOn: true,
  shown: (page) => page.getByText('Jetty'),
  async onSite(site) {
    const { entries } = await site.callAs('student', 'mod_glossary_get_glossary', { cmid: 1500 });
    const added = entries.filter(({ concept }) => concept === 'Jetty');

    return worksOf(
      site,
      added.map(({ definition, attachments }) => ({ text: definition, files: attachments })),
    );
  },
};

/** The deletion of an item that an activity lists. While it waits, the item stays there with a mark. */
const deletedItem = (
  list: string,
  item: string,
  isLeft: (site: DemoSiteControl) => Promise<boolean>,
) => ({
  ...inActivity(list),
  who: 'teacher',
  work: 'gone',
  async fill(page: Page) {
    await page.goto(`/main/courses/${list}/${item}`);
  },
  async send(page: Page) {
    await page.locator('core-item').getByRole('button', { name: 'Options' }).click();
    await page.getByRole('menuitem', { name: 'Delete' }).click();
    await page.getByRole('alertdialog').getByRole('button', { name: 'Delete' }).click();
  },
  unsent: (page: Page) => page.locator('core-activity-list core-item-state core-not-sent').count(),
  onSite: async (site: DemoSiteControl) => ((await isLeft(site)) ? [] : ['gone']),
});

const deletedDatabaseEntry: OfflineFeature<string> = {
  ...deletedItem('mod_data/11/1601', '35', async (site) => {
    const { entries } = await site.callAs('teacher', 'mod_data_get_entries', INTERVIEWS);
    return entries.some(({ id }) => id === 35);
  }),
  name: 'the deletion of an entry of a database',
  target: 'mod_data_delete_entry',
};

const deletedGlossaryEntry: OfflineFeature<string> = {
  ...deletedItem('mod_glossary/11/1500', 'entry/1', async (site) => {
    const { entries } = await site.callAs('teacher', 'mod_glossary_get_glossary', { cmid: 1500 });
    return entries.some(({ id }) => id === 1);
  }),
  name: 'the deletion of an entry of a glossary',
  target: 'mod_glossary_delete_entry',
};

/** Below the course "Our river", whose workshops have a page for each submission. */
const inWorkshop = (cmid: number) => {
  const activity = inActivity(`mod_workshop/11/${cmid}`);

  return {
    ...activity,
    async open(page: Page) {
      // Once all is safe, the page where somebody has written closes by itself.
      await button(page, 'Save')
        .waitFor({ state: 'detached', timeout: 3000 })
        .catch(() => undefined);
      await activity.open(page);
    },
    /** The page that closes is still in sight while the one behind it tells already what waits. */
    editUnsent: (page: Page) => expect(button(page, 'Save')).toHaveCount(0),
    unsent: (page: Page) =>
      unsentWork(page).locator('core-notice').filter({ visible: true }).count(),
    send: (page: Page) => button(page, 'Save').click(),
  };
};

const workshopSubmission: OfflineFeature<TextWithFiles> = {
  ...inWorkshop(1201),
  name: 'a submission to a workshop',
  target: 'mod_workshop_add_submission',
  work: { text: 'Here the boats are tied.', files },
  changed: { text: 'Here the boats wait.', files },
  hasFiles: true,
  async fill(page, { text, files }) {
    const title = page.getByRole('textbox', { name: 'Title' }).filter({ visible: true });
    if (!(await title.isVisible())) {
      await button(page, 'Start your submission').click();
      await title.fill('The jetty');
    }
    await page.getByRole('textbox', { name: 'Text' }).filter({ visible: true }).fill(text);
    await putFiles(page, files);
  },
  async editUnsent(page) {
    await expect(button(page, 'Save')).toHaveCount(0);
    await button(page, /^The jetty/).click();
    await button(page, 'Edit submission').click();
    await page.getByRole('textbox', { name: 'Title' }).filter({ visible: true }).waitFor();
  },
  canGoOn: true,
  shown: (page) => button(page, /^The jetty/),
  async onSite(site) {
    const { submissions } = await site.callAs('student', 'mod_workshop_get_workshop', {
      cmid: 1201,
    });

    return worksOf(
      site,
      submissions.map(({ content, attachmentfiles }) => ({
        text: content,
        files: attachmentfiles,
      })),
    );
  },
};

const comments = (page: Page) =>
  page.getByRole('textbox', { name: 'Comment' }).filter({ visible: true });

const workshopAssessment: OfflineFeature<string> = {
  ...inWorkshop(1205),
  name: 'an assessment in a workshop',
  target: 'mod_workshop_update_assessment',
  work: 'Which bins, and who empties them?',
  changed: 'Yes. Who empties them?',
  async fill(page, text) {
    if (!(await comments(page).first().isVisible())) {
      await button(page, /^Let us name the path/).click();
      await comments(page).last().fill('The second one.');
    }
    await comments(page).first().fill(text);
  },
  async onSite(site) {
    const { submissions } = await site.callAs('student', 'mod_workshop_get_workshop', {
      cmid: 1205,
    });
    const written = submissions.flatMap(({ assessments }) => assessments);

    return written
      .filter(({ timemodified }) => timemodified)
      .map(({ current }) => current[0].comment);
  },
};

const workshopEvaluation: OfflineFeature<string> = {
  ...inWorkshop(1202),
  name: 'what a teacher decides in a workshop',
  who: 'teacher',
  target: 'mod_workshop_evaluate_submission',
  work: 'This one will hang in the library.',
  changed: 'This one will hang in the hall.',
  async fill(page, text) {
    const feedback = page.getByRole('textbox', { name: 'Feedback for the author' });
    if (!(await feedback.isVisible())) {
      await button(page, /^Siti Rahmawati/).click();
    }
    await feedback.fill(text);
  },
  async onSite(site) {
    const { submissions } = await site.callAs('teacher', 'mod_workshop_get_workshop', {
      cmid: 1202,
    });

    return submissions
      .filter(({ feedbackauthor }) => feedbackauthor)
      .map(({ feedbackauthor }) => withoutTags(feedbackauthor));
  },
};

const wikiPage: OfflineFeature<TextWithFiles> = {
  ...writtenItem(inActivity('mod_wiki/11/1403'), {
    editor: 'page-addon-mod-wiki-edit',
    begin: 'New page',
    title: ['Title', 'Bridges'],
    text: 'Text',
  }),
  name: 'a page of a wiki',
  target: 'mod_wiki_new_page',
  work: { text: 'A bridge for cats.', files: {} },
  changed: { text: 'A bridge for cats and monkeys.', files: {} },
  async editUnsent(page) {
    await page.getByRole('button', { name: 'Options' }).filter({ visible: true }).click();
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await page.locator('page-addon-mod-wiki-edit').filter({ visible: true }).waitFor();
  },
  unsent: (page) => unsentWork(page).locator('core-notice').filter({ visible: true }).count(),
  canGoOn: true,
  shown: (page) => page.getByText('A bridge for cats.'),
  async onSite(site) {
    const { subwikis } = await site.callAs('student', 'mod_wiki_get_wiki', { cmid: 1403 });
    const pages = subwikis[0].pages.map(({ id }) =>
      site.callAs('student', 'mod_wiki_get_page', { pageid: id }),
    );
    return worksOf(
      site,
      (await Promise.all(pages)).map((page) => ({ text: page.cachedcontent, files: [] })),
    );
  },
};

const blogEditor = 'addon-blog-edit-entry';
const inBlog = {
  async open(page: Page) {
    if (!page.url().endsWith('/blog')) {
      await page.goto('/main/blog');
    }
    await page.locator('addon-blog-entry').first().waitFor();
  },
  synchronise: synchroniseInMenu,
};

const blogEntry: OfflineFeature<TextWithFiles> = {
  ...writtenItem(inBlog, {
    editor: blogEditor,
    begin: 'New entry',
    title: ['Title', 'High tide'],
    text: 'Text',
  }),
  name: 'an entry of the blog',
  target: 'core_blog_add_entry',
  work: { text: 'The water came earlier than we had thought.', files },
  changed: { text: 'The water came an hour early.', files },
  hasFiles: true,
  async editUnsent(page) {
    const editor = page.locator(blogEditor).filter({ visible: true });
    const entry = page.locator('addon-blog-entry', { hasText: 'High tide' }).first();
    // The editor that closes is still in sight while the list tells already what waits.
    await editor.waitFor({ state: 'hidden' });
    // The site's entry may take the place of the one that waits, whose open menu then closes.
    await expect(async () => {
      const timeout = 5000;
      if (!(await editor.isVisible())) {
        await entry.getByRole('button', { name: 'Options' }).click({ timeout });
        await page.getByRole('menuitem', { name: 'Edit' }).click({ timeout });
      }
      await editor.waitFor({ timeout });
    }).toPass({ timeout: 30_000 * patience });
  },
  canGoOn: true,
  shown: (page) => page.getByText('The water came earlier than we had thought.'),
  async onSite(site) {
    const { entries } = await site.callAs('student', 'core_blog_get_entries', { page: 0 });
    const added = entries.filter(({ subject }) => subject === 'High tide');

    return worksOf(
      site,
      added.map(({ summary, attachmentfiles }) => ({ text: summary, files: attachmentfiles })),
    );
  },
};

const event: OfflineFeature<string> = {
  name: 'an event of the calendar',
  target: 'core_calendar_create_event',
  work: 'Plan: buy a notebook',
  changed: 'Plan: buy two notebooks',

  async open(page) {
    const title = page.getByRole('textbox', { name: 'Title' });
    if (!(await title.isVisible())) {
      await page.goto('/main/calendar');
      await page.getByRole('button', { name: 'New event' }).click();
      await title.waitFor();
    }
  },
  fill: (page, title) => page.getByRole('textbox', { name: 'Title' }).fill(title),
  send: (page) => page.getByRole('button', { name: 'Save' }).click(),
  async editUnsent(page) {
    await page.goto('/main/calendar/day');
    await page.getByRole('button', { name: this.work }).click();
    // The day has a menu, too.
    await page.getByRole('article').getByRole('heading', { name: this.work }).waitFor();
    await press(page, 'Options');
    await page.getByRole('menuitem', { name: 'Edit' }).click();
    await page.getByRole('textbox', { name: 'Title' }).waitFor();
  },
  async synchronise(page) {
    await page.goto('/main/calendar');
    await page.locator('addon-calendar-calendar td').first().waitFor();
    const button = page.getByRole('button', { name: /^(Synchronise now|Try again)$/ }).first();
    // The notice goes once all is sent; it stays when the site refuses something.
    await button
      .click({ timeout: 2000 })
      .then(() => button.waitFor({ state: 'detached', timeout: 4000 }))
      .catch(() => undefined);
  },
  unsent: (page) =>
    page.locator('addon-calendar-unsent-changes core-notice').filter({ visible: true }).count(),
  async onSite(site) {
    const period = { timestart: 0, timeend: 1e10 };
    const { events } = await site.callAs('student', 'core_calendar_get_events', period);
    return events.map(({ name }) => name).filter((name) => name.startsWith('Plan: '));
  },
};

export const offlineFeatures: OfflineFeature[] = [
  tryout,
  assignment,
  blogEntry,
  choice,
  survey,
  feedback,
  forumPost,
  databaseEntry,
  deletedDatabaseEntry,
  glossaryEntry,
  deletedGlossaryEntry,
  lesson,
  quiz,
  workshopSubmission,
  workshopAssessment,
  workshopEvaluation,
  event,
  wikiPage,
  ...socialOfflineFeatures,
];

async function contentsOf(
  site: DemoSiteControl,
  files: SiteFile[],
): Promise<Record<string, string>> {
  const { userprivateaccesskey } = await site.callAs('student', 'core_site_get_info', {});
  const contents = files.map(async ({ filename, fileurl }) => {
    const url = fileurl.replace('/pluginfile/', `/tokenpluginfile/${userprivateaccesskey}/`);
    return [filename, await (await fetch(url)).text()];
  });

  return Object.fromEntries(await Promise.all(contents));
}
