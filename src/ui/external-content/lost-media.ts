import { filter, firstValueFrom, merge, NEVER, skipUntil, timer } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { type SiteFileOwner, siteFileAddress } from './site-file';

/** A failure tells no reason: what isn't there at all is asked for as often as this, and then no more. */
const MOST_TRIES = 6;
/** So many of them come by themselves, each after a longer time; the others when the site has answered something else. */
const TRIES_BY_TIME = 3;
const FIRST_WAIT = 2000;

const searches = new Map<string, Promise<boolean>>();

/**
 * For a picture that couldn't be loaded, or a sound or film, with its element: resolves as soon as it can be, and answers
 * false when that isn't to be expected any more. What is shown stays as it is meanwhile.
 */
export function untilLoadable(
  url: string,
  owner: SiteFileOwner = {},
  element?: Element,
): Promise<boolean> {
  const kind = element?.closest('audio, video')?.localName ?? 'img';
  // One icon or face may stand in many places.
  const search =
    searches.get(url) ?? findAgain(url, owner, kind).finally(() => searches.delete(url));
  searches.set(url, search);

  return search;
}

async function findAgain(url: string, owner: SiteFileOwner, kind: string): Promise<boolean> {
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    const pause =
      tries < TRIES_BY_TIME
        ? timer(FIRST_WAIT * 4 ** tries).pipe(filter(() => CoreNetwork.isOnline()))
        : NEVER;
    await firstValueFrom(merge(pause, CoreNetwork.reached.pipe(skipUntil(timer(FIRST_WAIT)))));
    if (await canLoad(kind, await siteFileAddress(url, owner))) {
      return true;
    }
  }

  return false;
}

function canLoad(kind: string, address: string): Promise<boolean> {
  const probe = document.createElement(kind) as HTMLImageElement | HTMLMediaElement;

  return new Promise((resolve) => {
    probe.addEventListener(kind === 'img' ? 'load' : 'loadedmetadata', () => resolve(true));
    probe.addEventListener('error', () => resolve(false));
    probe.src = address;
  });
}
