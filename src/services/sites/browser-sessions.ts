import { CoreUrl } from '@/services/text/url';
import { BROWSER_SESSIONS_TABLE } from './sites-schema';
import { openStoredSites } from './stored-sites';

/**
 * A site at which this browser is signed in itself, beside the app, since the app has opened a page there. Signing out of the
 * app doesn't end it, and who it is isn't noted: the note outlives the account.
 */
export interface BrowserSession {
  siteUrl: string;
  /** Whether somebody has signed out of the app at this site since. */
  isLeft: boolean;
}

export async function getBrowserSessions(): Promise<BrowserSession[]> {
  const db = await openStoredSites();
  const rows = await db.getRecords<{ siteUrl: string; isLeft: number }>(BROWSER_SESSIONS_TABLE);

  return rows.map(({ siteUrl, isLeft }) => ({ siteUrl, isLeft: !!isLeft }));
}

export async function findBrowserSession(siteUrl: string): Promise<BrowserSession | undefined> {
  return (await getBrowserSessions()).find((session) =>
    CoreUrl.sameDomainAndPath(session.siteUrl, siteUrl),
  );
}

/** The browser is about to be signed in at the site. */
export async function noteBrowserSession(siteUrl: string): Promise<void> {
  if (!(await findBrowserSession(siteUrl))) {
    const db = await openStoredSites();
    await db.insertRecord(BROWSER_SESSIONS_TABLE, { siteUrl, isLeft: false });
  }
}

/** Somebody signs out of the app, or takes their account away. */
export async function leaveBrowserSession(siteUrl: string): Promise<void> {
  const session = await findBrowserSession(siteUrl);
  if (session) {
    const db = await openStoredSites();
    await db.updateRecords(BROWSER_SESSIONS_TABLE, { isLeft: true }, { siteUrl: session.siteUrl });
  }
}

/** Somebody says that they have signed out of the site. */
export async function forgetBrowserSession(siteUrl: string): Promise<void> {
  const session = await findBrowserSession(siteUrl);
  if (session) {
    const db = await openStoredSites();
    await db.deleteRecords(BROWSER_SESSIONS_TABLE, { siteUrl: session.siteUrl });
  }
}
