import { CoreNetwork } from '@/platform/network';
import { CoreConstants } from '@/services/constants';
import { CoreSiteError, CoreWSError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { withoutExtras } from '@/services/text/site-address';
import { CoreUrl } from '@/services/text/url';
import { currentLocale } from '@/services/util/numbers';
import { notReachedError, SiteClosedError, siteError } from './failures';
import type { CoreSitePublicConfigRecord } from './public-config.contract';
import { findFixedSite } from './unauthenticated-site';
import { CoreWS, SiteMovedError } from './ws';

/** What was found at an address. */
export interface CoreSiteCheck {
  /** The address to use from now on. */
  siteUrl: string;
  /** How people sign in: the `typeoflogin` of the site's public configuration. */
  code: number;
  /** The web service to sign in for. */
  service: string;
  config: CoreSitePublicConfigRecord;
  /** The language in which the site has answered. */
  language: string;
}

const MAX_MOVES = 3;

/**
 * Finds the site at a typed address: with the protocol that works, with or without "www.", and where redirects lead.
 * An address that says "https" is never tried without it.
 */
export async function checkSite(address: string, protocol?: string): Promise<CoreSiteCheck> {
  let closed: SiteClosedError | undefined;
  for (const siteUrl of getCandidates(address, protocol)) {
    try {
      return await useOwnAddress(await follow(siteUrl));
    } catch (error) {
      if (error instanceof CoreWSError) {
        throw siteError(error, siteUrl);
      }
      if (error instanceof SiteClosedError) {
        closed ??= error;
      }
      if (!CoreNetwork.isOnline()) {
        // Then the other addresses won't answer either.
        break;
      }
    }
  }

  if (closed) {
    throw closed;
  }
  throw new CoreSiteError({
    message: findFixedSite(address)
      ? notReachedError().message
      : Translate.instant('core.sitenotfoundhelp'),
    debug: { code: 'sitenotfound', details: CoreUrl.formatURL(address) },
  });
}

/**
 * What is at the present address of a site that no longer answers at this one, if it left word there. Tokens and passwords
 * follow: only whoever holds the old address can lead them, and could as well have taken them there.
 */
export async function findMovedSite(siteUrl: string): Promise<CoreSiteCheck | undefined> {
  const check = await checkSite(siteUrl).catch(() => undefined);
  const isHere = (url: string) => CoreUrl.sameDomainAndPath(url, siteUrl);
  // One that goes by this address has only answered by its second name, being hard to reach just now.
  const hasMoved = check && (isHere(check.siteUrl) || !isHere(ownAddressOf(check)));

  return hasMoved && check.siteUrl !== siteUrl ? check : undefined;
}

function getCandidates(address: string, protocol?: string): string[] {
  const url = CoreUrl.formatURL(withoutExtras(address));
  const typedProtocol = protocol ?? /^https?:\/\//i.exec(address.trim())?.[0].toLowerCase();
  const protocols =
    {
      'https://': ['https://'],
      'http://': ['http://', 'https://'],
      '': ['https://', 'http://'],
    }[typedProtocol ?? ''] ?? [];
  const hasDomain = /^[^/]*\.[a-z]/i.test(CoreUrl.removeUrlParts(url, 'protocol'));

  return protocols.flatMap((start) => {
    const candidate = start + CoreUrl.removeUrlParts(url, 'protocol');
    return hasDomain ? [candidate, CoreUrl.addOrRemoveWWW(candidate)] : [candidate];
  });
}

async function follow(siteUrl: string, moves = 0): Promise<CoreSiteCheck> {
  try {
    const language = currentLocale();
    const config = await CoreWS.getPublicConfig(siteUrl);
    const service = CoreConstants.CONFIG.wsservice;
    return { siteUrl, code: config.typeoflogin, service, config, language };
  } catch (error) {
    const isFollowed = error instanceof SiteMovedError && isAsSafe(error.siteUrl, siteUrl);
    if (isFollowed && moves < MAX_MOVES) {
      return follow(error.siteUrl, moves + 1);
    }
    throw error;
  }
}

/** A site may name another address as its own one. That is used if it answers there, and as safely. */
async function useOwnAddress(check: CoreSiteCheck): Promise<CoreSiteCheck> {
  const ownUrl = ownAddressOf(check);
  if (ownUrl === check.siteUrl || !isAsSafe(ownUrl, check.siteUrl)) {
    return check;
  }

  return follow(ownUrl).catch(() => check);
}

function ownAddressOf({ config }: CoreSiteCheck): string {
  return CoreUrl.formatURL(config.httpswwwroot || config.wwwroot);
}

export function isAsSafe(url: string, than: string): boolean {
  return url.startsWith('https://') || !than.startsWith('https://');
}
