import { CoreUrl } from '@/services/text/url';
import { BROWSER_SESSIONS_TABLE } from './sites-schema';
import { getStoredSites, openStoredSites } from './stored-sites';

/**
 * A site at which this browser may be signed in itself, beside the app: the app has opened a page there, or the site has sent
 * somebody a link by e-mail that signs them in. Signing out of the app doesn't end that. People do so on the site, and say so.
 */
export interface BrowserSession {
  siteUrl: string;
  /** Whose it is, as far as the app knows: the id of an account on this device. */
  siteId?: string;
  /** Whether they have signed out of the app, or taken their account away. Somebody else may come next. */
  isLeft: boolean;
}

interface Row {
  siteUrl: string;
  /** Nothing until the app knows whose it is, empty once that account was removed. */
  siteId: string | null;
}

export async function getBrowserSessions(): Promise<BrowserSession[]> {
  const db = await openStoredSites();
  const rows = await db.getRecords<Row>(BROWSER_SESSIONS_TABLE);
  const sites = rows.length ? await getStoredSites() : [];
  const isPresent = (siteId: string) =>
    sites.some(({ id, signedOut }) => id === siteId && !signedOut);

  return rows.map(({ siteUrl, siteId }) => ({
    siteUrl,
    siteId: siteId || undefined,
    isLeft: siteId !== null && !isPresent(siteId),
  }));
}

export async function findBrowserSession(siteUrl: string): Promise<BrowserSession | undefined> {
  return (await getBrowserSessions()).find((session) =>
    CoreUrl.sameDomainAndPath(session.siteUrl, siteUrl),
  );
}

/** The browser may be signed in at the site from now on. With an account, the site has just signed it in as that one. */
export async function noteBrowserSession(siteUrl: string, siteId?: string): Promise<void> {
  const session = await findBrowserSession(siteUrl);
  if (!session || (siteId && siteId !== session.siteId)) {
    const db = await openStoredSites();
    await db.insertRecord(BROWSER_SESSIONS_TABLE, { siteUrl: session?.siteUrl ?? siteUrl, siteId });
  }
}

/** Somebody signs out of the app. A session of which nobody knew whose it is counts as theirs. */
export async function leaveBrowserSession(siteUrl: string, siteId: string): Promise<void> {
  const session = await findBrowserSession(siteUrl);
  if (session) {
    const db = await openStoredSites();
    const unknown = { siteUrl: session.siteUrl, siteId: null };
    await db.updateRecords(BROWSER_SESSIONS_TABLE, { siteId }, unknown);
  }
}

/** Somebody says that they have signed out of the site. */
export async function forgetBrowserSession(siteUrl: string): Promise<void> {
  const db = await openStoredSites();
  await db.deleteRecords(BROWSER_SESSIONS_TABLE, { siteUrl });
}
