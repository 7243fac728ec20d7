import { tellPresentAccounts } from '@/platform/present-accounts';
import { PrivateFiles } from '@/platform/private-files';
import { CoreConfig } from '@/services/config/config';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import { CoreSecureStorage } from '@/services/secure/secure-storage';
import { hashAsciiStr } from '@/services/util/hash';
import { CoreUrl } from '@/services/text/url';
import { CoreLogger } from '@/services/util/logger';
import { CoreTaskQueue } from '@/services/util/task-queue';
import type { CoreSiteTokens } from './authenticated-site';
import type { CoreSiteConfigRecord, CoreSiteInfoRecord } from './site.contract';
import { BROWSER_SESSIONS_TABLE, SITES_SCHEMA, SITES_TABLE } from './sites-schema';

/** The setting that tells the start whether it has to look for sites. */
const HAS_SITES = 'has_sites';

const presentAccounts = new CoreTaskQueue();

/** What this device knows of a site and the person who uses it. Their tokens lie in the secure storage. */
export interface StoredSite {
  id: string;
  siteUrl: string;
  info: CoreSiteInfoRecord;
  config: CoreSiteConfigRecord;
  /** Whether the person has to sign in again. */
  loggedOut: boolean;
  /** Whether that is so since they have signed out. A session that the site has ended is none of that. */
  signedOut: boolean;
}

/** A stored site as lists of accounts show it. */
export interface CoreStoredSiteEntry {
  id: string;
  siteUrl: string;
  siteUrlWithoutProtocol: string;
  /** May hold markup of the site's text filters. */
  siteName: string;
  userId: number;
  fullname: string;
  firstname: string;
  lastname: string;
  userpictureurl: string;
  loggedOut: boolean;
  /** Whether that is so since they have signed out. */
  signedOut?: boolean;
}

type Row = Record<keyof StoredSite, string>;

/**
 * The same person on the same site has the same id, also after a change of name or protocol, or when the site has moved.
 * For that, `knownId` says which account it may be.
 */
export function findAccountId(
  accounts: StoredSite[],
  siteUrl: string,
  { userid, username }: CoreSiteInfoRecord,
  knownId?: string,
): string {
  const known = accounts.find(({ id }) => id === knownId);
  if (known?.info.userid === userid && known.info.username === username) {
    return known.id;
  }
  const id = hashAsciiStr(`${CoreUrl.removeUrlParts(siteUrl, 'protocol')}#${userid}`);
  const here = accounts.filter(
    ({ siteUrl: url, info }) => info.userid === userid && CoreUrl.sameDomainAndPath(url, siteUrl),
  );
  if (here.length) {
    return here.find((account) => account.id === id)?.id ?? here[0].id;
  }

  // An account that has moved keeps the id of its old address, where another site may be by now.
  return accounts.some((account) => account.id === id) ? hashAsciiStr(id) : id;
}

export function openStoredSites(): Promise<CoreDatabase> {
  return CoreDb.applySchemas(CoreDb.app(), [SITES_SCHEMA]);
}

export async function getStoredSites(): Promise<StoredSite[]> {
  const rows = await (await openStoredSites()).getRecords<Row>(SITES_TABLE);
  return rows.map(fromRow);
}

/** Doesn't wait for the databases when there are none. */
export async function hasStoredSites(): Promise<boolean> {
  return !!(await CoreConfig.getAtStart(HAS_SITES, 0)) && !!(await getStoredSites()).length;
}

export async function noteWhetherThereAreSites(): Promise<void> {
  await CoreConfig.set(HAS_SITES, Number(!!(await getStoredSites()).length));
}

export async function getStoredSite(
  id: string,
  db?: CoreDatabase,
): Promise<StoredSite | undefined> {
  const row = await (db ?? (await openStoredSites())).getRecord<Row>(SITES_TABLE, { id });
  return row && fromRow(row);
}

export async function storeSite(site: StoredSite, tokens: CoreSiteTokens): Promise<void> {
  const ids = (await getStoredSites()).map(({ id }) => id);
  if (!ids.includes(site.id)) {
    // Another tab may have written something since this account was removed. Nobody expects that to be sent.
    deleteLeftBehind(ids);
    await CoreDb.deleteSite(site.id);
  }
  CoreDb.addSite(site.id);
  // The tokens come first: a site without them could not be used.
  await storeTokens(site.id, tokens);
  await CoreConfig.set(HAS_SITES, 1);
  await (await openStoredSites()).insertRecord(SITES_TABLE, toRow(site));
  await notePresentAccounts();
}

/** Answers false when the site is no longer stored. */
export async function updateStoredSite(id: string, changes: Partial<StoredSite>): Promise<boolean> {
  return !!(await (await openStoredSites()).updateRecords(SITES_TABLE, toRow(changes), { id }));
}

/** Notes that the session of this token has ended. Its person may have signed in again since, perhaps in another tab. */
export async function noteSessionEnded(id: string, token: string): Promise<void> {
  if ((await getTokens(id)).token === token) {
    await updateStoredSite(id, { loggedOut: true });
  }
}

/** Notes whether somebody has signed out, or in again. Files of theirs that lie here open accordingly. */
export async function noteSignedOut(id: string, signedOut: boolean): Promise<void> {
  await updateStoredSite(id, { loggedOut: signedOut, signedOut });
  await notePresentAccounts();
}

/**
 * Tells who hasn't signed out: only their accounts stay open in other tabs, and their files open by their address, as it stands
 * in the browser's history. Each start does so, too. Nothing stays of those who have left the device.
 */
export async function notePresentAccounts(): Promise<void> {
  await presentAccounts
    .run(async () => {
      const sites = await getStoredSites();
      deleteLeftBehind(sites.map(({ id }) => id));
      const present = sites.filter(({ signedOut }) => !signedOut);
      const ids = present.map(({ id }) => id);
      tellPresentAccounts(ids);
      await PrivateFiles.setOwners(ids);
    })
    // A full device is no reason to keep somebody in, or out.
    .catch((error) => CoreLogger.getInstance('stored-sites').warn('File owners not noted', error));
}

/** Deletes all that the device holds of a site, save its files. */
export async function deleteStoredSite(id: string): Promise<void> {
  CoreDb.closeSite(id);
  // What people have written goes first: should the app be closed now, the account is still there to be removed.
  await CoreDb.deleteSite(id);
  await deleteNotifications(id);
  await CoreSecureStorage.deleteCollection(id);
  const db = await openStoredSites();
  await db.deleteRecords(SITES_TABLE, { id });
  // The browser may still be signed in as that person.
  await db.updateRecords(BROWSER_SESSIONS_TABLE, { siteId: '' }, { siteId: id });
  await notePresentAccounts();
  await noteWhetherThereAreSites();
  // Once more, since this also empties the journals of the others.
  await CoreDb.deleteSite(id);
}

/**
 * What a page had no time for, or the device no room, lies beside the databases, by names that say whose it is. Deletes all but
 * that of these accounts: pages of others may have ended after those had left the device.
 */
function deleteLeftBehind(ids: string[]): void {
  try {
    for (const name of Object.keys(localStorage)) {
      const owner = /^(?:offline_send |offline_steps \["|editor_draft )([\w-]+)/.exec(name)?.[1];
      if (owner && !ids.includes(owner)) {
        localStorage.removeItem(name);
      }
    }
  } catch {
    // The browser has no such storage.
  }
}

/** Notices for somebody who has left the device must not show to others. Their services load only when needed. */
async function deleteNotifications(id: string): Promise<void> {
  const [{ CoreLocalNotifications }, { CorePushNotifications }] = await Promise.all([
    import('@/services/device/local-notifications'),
    import('@/services/device/push-notifications'),
  ]);
  await Promise.all([
    CoreLocalNotifications.cancelSiteNotifications(id),
    CorePushNotifications.deleteSiteCounters(id),
  ]);
}

export async function getTokens(id: string): Promise<CoreSiteTokens> {
  return JSON.parse((await CoreSecureStorage.get(id, 'tokens')) ?? '{"token":""}');
}

export async function storeTokens(id: string, tokens: CoreSiteTokens): Promise<void> {
  await CoreSecureStorage.store(id, { tokens: JSON.stringify(tokens) });
}

export async function deleteTokens(id: string): Promise<void> {
  await CoreSecureStorage.delete(id, 'tokens');
}

/** Early versions of the app kept tokens beside the sites' names. */
export async function moveOldTokens(): Promise<void> {
  const db = await openStoredSites();
  const columns = await db.select<{ name: string }>('select name from pragma_table_info(?)', [
    SITES_TABLE,
  ]);
  if (!columns.some(({ name }) => name === 'token')) {
    return;
  }

  const sites = await db.select<{ id: string } & CoreSiteTokens>(
    'select id, token, privateToken from core_sites where token is not null',
  );
  for (const { id, ...tokens } of sites) {
    await storeTokens(id, tokens);
    await db.updateRecords(SITES_TABLE, { token: null, privateToken: null }, { id });
  }
}

export function toEntry({
  id,
  siteUrl,
  info,
  loggedOut,
  signedOut,
}: StoredSite): CoreStoredSiteEntry {
  const { sitename, userid, fullname, firstname, lastname, userpictureurl } = info;

  return {
    id,
    siteUrl,
    siteUrlWithoutProtocol: CoreUrl.removeUrlParts(siteUrl, 'protocol').toLowerCase(),
    siteName: sitename,
    userId: userid,
    fullname,
    firstname,
    lastname,
    userpictureurl,
    loggedOut,
    signedOut,
  };
}

function toRow({ info, config, loggedOut, signedOut, ...site }: Partial<StoredSite>): object {
  return {
    ...site,
    ...(info && { info: JSON.stringify(info) }),
    ...(config && { config: JSON.stringify(config) }),
    ...(loggedOut !== undefined && { loggedOut: Number(loggedOut) }),
    ...(signedOut !== undefined && { signedOut: Number(signedOut) }),
  };
}

function fromRow({ id, siteUrl, info, config, loggedOut, signedOut }: Row): StoredSite {
  return {
    id,
    siteUrl,
    info: JSON.parse(info),
    config: JSON.parse(config),
    loggedOut: !!loggedOut,
    signedOut: !!signedOut,
  };
}
