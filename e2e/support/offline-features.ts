import type { Page } from '@playwright/test';

import type { DemoSiteControl, Target } from '../../demo-site/control.ts';

/** What somebody has written, with the names and contents of the files. */
export interface Work {
  text: string;
  files: Record<string, string>;
}

/** A feature that keeps unsent work. Each one goes through all faults of `offline-work.spec.ts`. */
export interface OfflineFeature {
  name: string;
  /** The function of the site that takes new work. */
  target: Target;
  /** Opens the form, unless it is open. */
  open(page: Page): Promise<void>;
  fill(page: Page, work: Work): Promise<void>;
  /** Taps the button, and waits for nothing. */
  send(page: Page): Promise<void>;
  /** Fills the form with what waits to be sent. */
  editUnsent(page: Page): Promise<void>;
  /** Sends what waits, as the user would ask for it. */
  synchronise(page: Page): Promise<void>;
  /** The texts that wait to be sent, as the screen shows them. */
  unsent(page: Page): Promise<string[]>;
  onSite(site: DemoSiteControl): Promise<Work[]>;
}

const tryout: OfflineFeature = {
  name: 'the form of the gallery',
  target: 'local_tryout_add_work',

  async open(page) {
    const button = page.getByRole('button', { name: 'Send' });
    if (!(await button.isVisible())) {
      await page.goto('/gallery/unsent-work');
      await button.waitFor();
    }
  },
  async fill(page, { text, files }) {
    await page.getByRole('textbox', { name: 'Text' }).fill(text);
    for (const [name, content] of Object.entries(files)) {
      const file = { name, mimeType: 'text/plain', buffer: Buffer.from(content) };
      const choosing = page.waitForEvent('filechooser');
      await page.getByRole('button', { name: 'Add a file' }).click();
      await (await choosing).setFiles(file);
      await page.getByText(name).first().waitFor();
    }
  },
  send: (page) => page.getByRole('button', { name: 'Send' }).click(),
  editUnsent: (page) => page.getByRole('button', { name: 'Edit', exact: true }).click(),
  synchronise: (page) => page.getByRole('button', { name: 'Synchronise' }).click(),
  unsent: (page) => page.locator('#unsent .text').allTextContents(),
  async onSite(site) {
    const { works } = await site.callAs('student', 'local_tryout_get_works', {});

    return Promise.all(
      works.map(async ({ text, files }) => ({ text, files: await contentsOf(site, files) })),
    );
  },
};

export const offlineFeatures = [tryout];

async function contentsOf(
  site: DemoSiteControl,
  files: { filename: string; fileurl: string }[],
): Promise<Record<string, string>> {
  const { userprivateaccesskey } = await site.callAs('student', 'core_site_get_info', {});
  const contents = files.map(async ({ filename, fileurl }) => {
    const url = fileurl.replace('/pluginfile/', `/tokenpluginfile/${userprivateaccesskey}/`);
    return [filename, await (await fetch(url)).text()];
  });

  return Object.fromEntries(await Promise.all(contents));
}
