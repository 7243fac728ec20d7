import type { Page } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import type { SiteFunctionName } from '../../src/services/sites/protocol.contract.ts';

declare const tavrekServices: {
  CoreSites: { getCurrentSiteId(): string };
  CoreDb: { site(id: string): { select<Row>(sql: string): Promise<Row[]> } };
};

/** What an answer on this device may say otherwise than the site. */
const MAY_DIFFER = [
  // The order changes with each page that somebody opens. No list has to follow that.
  /^block_recentlyaccesseditems_get_recent_items/,
  // People ask it only where an activity is.
  /^core_course_get_module_by_instance\S+ completiondata/,
  // What comes first in a list moves the others on. Further pages are read anew when somebody gets there.
  /^[^{]+\{[^ ]*"page":[1-9]/,
  // The site counts in words how much of a task is done. People read them only as long as they are true.
  /^mod_workshop_get_workshop\S+ phases \d+ tasks \d+ details/,
  // The site lists all pictures of the wiki. Who has just written a page needs only those that it shows.
  /^mod_wiki_get_page_for_editing\S+ files\b/,
];

/** Site and device have clocks of their own. */
const isTime = (name: string) => /time|date|access|created|modified/.test(name);

/**
 * Where the site's answers, as this device keeps them, differ from what the site answers now to the same questions. People see
 * that as soon as they have no connection.
 */
export async function findOutdated(
  page: Page,
  site: DemoSiteControl,
  who: string,
): Promise<string[]> {
  const answers = await page.evaluate(() => {
    const { CoreDb, CoreSites } = tavrekServices;
    const database = CoreDb.site(CoreSites.getCurrentSiteId());
    return database.select<{ id: string; answer: string }>('select id, answer from site_answers');
  });
  const differences = answers.map(async ({ id, answer }) => {
    const end = id.indexOf(':');
    const [name, params] = [id.slice(0, end) as SiteFunctionName, JSON.parse(id.slice(end + 1))];
    const now = await site.callAs(who, name, params).catch(String);

    return [...compare(JSON.parse(answer), now, id)];
  });

  return (await Promise.all(differences))
    .flat()
    .filter((difference) => !MAY_DIFFER.some((allowed) => allowed.test(difference)));
}

function* compare(kept: unknown, now: unknown, place: string): Generator<string> {
  if (isRecord(kept) && isRecord(now)) {
    // Files that were sent from here still lie here.
    const names = 'filename' in now ? ['filename'] : Object.keys({ ...kept, ...now });
    for (const name of names.filter((one) => !isTime(one))) {
      yield* compare(kept[name], now[name], `${place} ${name}`);
    }
  } else if (textOf(kept) !== textOf(now)) {
    yield `${place}: ${JSON.stringify(kept)} here, ${JSON.stringify(now)} on the site`;
  }
}

/** The same text may be marked up in several ways, and null counts as absent. */
const textOf = (value: unknown) =>
  typeof value === 'string'
    ? value
        .replace(/<[^>]+>/g, '')
        .replace(
          /&(\w+|#\d+);/g,
          (_, name) => SIGNS[name] ?? String.fromCharCode(Number(name.slice(1))),
        )
    : (value ?? undefined);
const SIGNS: Record<string, string> = { lt: '<', gt: '>', amp: '&', quot: '"' };

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;
