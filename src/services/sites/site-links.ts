import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { CoreLinkFollower } from './screens';
import type { CoreSite } from './site';
import type { StoredSite } from './stored-sites';

export interface CoreLinkOptions {
  /** The site that the link belongs to; the current one when absent. */
  siteId?: string;
  /** Look whether the link is the address of a stored site, and open that site then. */
  checkRoot?: boolean;
  /** Open such an address in the browser instead. */
  openBrowserRoot?: boolean;
}

export async function openLink(
  url: string,
  site: CoreSite | undefined,
  options: CoreLinkOptions,
): Promise<void> {
  if (!CoreUrl.isAllowed(url, 'link')) {
    throw new CoreError(Translate.instant('core.errorlinknotallowed'));
  }

  const { checkRoot, openBrowserRoot } = options;
  if (await CoreLinkFollower.handleLink(url, undefined, checkRoot, openBrowserRoot, site?.id)) {
    return;
  }
  if (site?.containsUrl(url)) {
    await site.openInBrowserWithAutoLogin(url);
  } else {
    await CoreUtils.openInBrowser(url);
  }
}

/** The stored sites that an address lies in. It may lack its protocol. */
export function findSiteIds(
  sites: StoredSite[],
  url: string,
  { username, first }: { username?: string; first?: string },
): string[] {
  const address = CoreUrl.formatURL(url);
  const around = sites.filter(({ siteUrl }) => CoreUrl.isInSite(address, siteUrl));
  const lengthOf = ({ siteUrl }: StoredSite) => CoreUrl.removeUrlParts(siteUrl, 'protocol').length;
  // One site may lie below another one on the same server.
  const longest = Math.max(...around.map(lengthOf));

  return around
    .filter((site) => lengthOf(site) === longest)
    .filter(({ info }) => !username || info.username === username)
    .sort((a, b) => Number(b.id === first) - Number(a.id === first))
    .map(({ id }) => id);
}

/** Whether the address is the site's own one, not that of a page in it. */
export function isRootOf(url: string, siteUrl: string): boolean {
  return !/[?#]/.test(url) && CoreUrl.sameDomainAndPath(url, siteUrl);
}

/** People know a site by its address, which nobody else can give theirs. */
export function nameOf(siteUrl: string): string {
  const { host, pathname } = new URL(CoreUrl.formatURL(siteUrl));

  return host + pathname.replace(/\/$/, '');
}
