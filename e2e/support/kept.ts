import type { Page } from '@playwright/test';

declare const tavrekServices: {
  CoreSites: { getCurrentSiteId(): string };
  CoreDb: { site(id: string): { select(sql: string): Promise<{ text: string }[]> } };
};

/**
 * What this device keeps of what somebody has written and the site doesn't have yet, as one text. People don't see the moment
 * from which the browser may die: `await expect.poll(() => readKept(page)).toContain('For the crabs')`. A page that is only
 * reloaded needs no such wait.
 */
export function readKept(page: Page): Promise<string> {
  return page.evaluate(async () => {
    const { CoreDb, CoreSites } = tavrekServices;
    const rows = await CoreDb.site(CoreSites.getCurrentSiteId()).select(
      'select text from core_editor_drafts union all select data || files from offline_entries',
    );

    return rows.map(({ text }) => text).join('\n');
  });
}
