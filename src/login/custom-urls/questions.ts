import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import { CoreUrl } from '@/services/text/url';
import { CoreLoginHelper } from '../login-helper';

/** Fails when the app isn't for this site. */
export async function requireAllowed(siteUrl: string): Promise<void> {
  if (!(await CoreLoginHelper.isSiteUrlAllowed(siteUrl)) && !(await hasMovedTo(siteUrl))) {
    throw new CoreError(Translate.instant('core.errorurlschemeinvalidsite'));
  }
}

/** Whether a site that people know is at this address by now. The configuration may name the old one. */
async function hasMovedTo(siteUrl: string): Promise<boolean> {
  const addresses = await getKnownSites();
  const moves = await Promise.all(addresses.map((url) => CoreSites.findMovedSite(url)));

  return moves.some((move) => !!move && CoreUrl.sameDomainAndPath(move.siteUrl, siteUrl));
}

/** Compared with the protocol: without protection, anybody in the network can answer for a site. */
export function isOfCurrentAccount(siteUrl: string, userId: number): boolean {
  const current = CoreSites.getCurrentSite();

  return current?.getURL() === siteUrl && current.getUserId() === userId;
}

export async function askForAccount(siteUrl: string, fullname: string): Promise<void> {
  const names = { site: nameOf(siteUrl), fullname: CoreText.cleanTags(fullname) };
  await ask(Translate.instant('core.login.linkedaccount', names));
}

/**
 * Somebody has to sign in to open a link. Nobody is asked about a site that they know, unless they have to leave their account
 * for it.
 */
export async function askForSite(siteUrl: string, username?: string): Promise<void> {
  const isLeaving = CoreSites.isLoggedIn();
  const isKnown = await isKnownSite(siteUrl);
  if (isKnown && !isLeaving) {
    return;
  }
  const names = { site: nameOf(siteUrl), username: CoreText.cleanTags(username) };
  const question = !isLeaving
    ? 'core.login.linkedsite'
    : username
      ? 'core.login.linkedperson'
      : 'core.contentlinks.confirmurlothersite';
  const warning = isLeaving && !isKnown ? ` ${Translate.instant('core.login.onlyknownsite')}` : '';
  await ask(Translate.instant(question, names) + warning);
}

async function isKnownSite(siteUrl: string): Promise<boolean> {
  // With the protocol: without protection, anybody in the network can answer for a site.
  return (await getKnownSites()).includes(siteUrl);
}

/** The addresses of the sites for which the app is made, and of those at which somebody here has an account. */
async function getKnownSites(): Promise<string[]> {
  const configured = (await CoreLoginHelper.getAvailableSites()).map(({ url }) => url);
  const used = (await CoreSites.getSites()).map((account) => account.siteUrl);

  return [...new Set([...configured, ...used].map((url) => CoreUrl.formatURL(url)))];
}

/** Fails when people don't want to. */
export async function ask(question: string): Promise<void> {
  await CoreDomUtils.showConfirm(question, undefined, Translate.instant('core.continue'));
}

/** People know a site by its address, which nobody else can give theirs. */
export function nameOf(siteUrl: string): string {
  const { host, pathname } = new URL(CoreUrl.formatURL(siteUrl));

  return host + pathname.replace(/\/$/, '');
}
