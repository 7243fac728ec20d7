import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { hasAnyMoved } from '@/services/sites/moved-sites';
import { nameOf } from '@/services/sites/site-links';
import { CoreSites } from '@/services/sites/sites';
import { escapeMarkup } from '@/services/text/typed-text';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreLoginHelper } from '../login-helper';

/** For an address that keeps silent, in milliseconds. */
const PATIENCE = 5000;

/**
 * Where the site of a link is, if the app is for it; else it fails. What comes with the link goes there only: any address can
 * lead to a site that people know, and then ask them for their password itself.
 */
export async function findAllowedSite(siteUrl: string): Promise<string> {
  const named = await findAddress(siteUrl);
  if (named) {
    return named;
  }
  // The link may be older than the site's move.
  const move = await CoreUtils.ignoreErrors(
    CoreUtils.timeoutPromise(CoreSites.findMovedSite(siteUrl), PATIENCE),
  );
  const present = move && (await findAddress(move.siteUrl));
  if (!present) {
    throw new CoreError(Translate.instant('core.errorurlschemeinvalidsite'));
  }

  return present;
}

/** The address to use for a site; nothing when the app isn't for it. */
async function findAddress(siteUrl: string): Promise<string | undefined> {
  const offered = [
    ...(await CoreLoginHelper.getAvailableSites()),
    CoreLoginHelper.getDemoModeSiteInfo(),
  ];
  const configured = offered.find((site) => site && CoreUrl.sameDomainAndPath(site.url, siteUrl));
  if (configured) {
    // The given one may lead there without protection.
    return CoreUrl.formatURL(configured.url);
  }
  const isAllowed =
    (await CoreLoginHelper.isSiteUrlAllowed(siteUrl)) ||
    // The configuration may be older than the site's move, too.
    (await hasAnyMoved(await getKnownSites(), siteUrl));

  return isAllowed ? siteUrl : undefined;
}

/** Compared with the protocol: without protection, anybody in the network can answer for a site. */
export function isOfCurrentAccount(siteUrl: string, userId: number): boolean {
  const current = CoreSites.getCurrentSite();

  return current?.getURL() === siteUrl && current.getUserId() === userId;
}

export async function askForAccount(siteUrl: string, fullname: string): Promise<void> {
  const names = { site: nameOf(siteUrl), fullname: escapeMarkup(fullname) };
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
  const names = { site: nameOf(siteUrl), username: escapeMarkup(username ?? '') };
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
