import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';
import { UiZone } from './ui-zone';
import { takeWaitingAddress } from './waiting-way-in';

/** What `public/open.js` and the tabs of the app tell each other. */
type Message =
  { search: string } | { hereFor: string; tab: string } | { to: string; address: string };

/** Addresses of the app's own schemes, which other programs and web pages open. */
@Injectable({ providedIn: 'root' })
export class WaysInProvider {
  /** The one that came last since this tab has started the app. */
  last?: string;

  /** Opens what comes. Where several tabs have the app, only one can do so. */
  watch(canOpen: () => boolean, open: (address: string) => void): void {
    const take = (address: string) => {
      this.last = address;
      UiZone.run(() => open(address));
    };

    const tab = crypto.randomUUID();
    const bus = new BroadcastChannel('ways-in');
    bus.onmessage = ({ data }: MessageEvent<Message>) => {
      if ('search' in data && canOpen()) {
        bus.postMessage({ hereFor: data.search, tab } satisfies Message);
      } else if ('to' in data && data.to === tab) {
        take(data.address);
      }
    };

    const waiting = takeWaitingAddress();
    if (waiting) {
      take(waiting);
    }
  }
}

export const WaysIn = makeSingleton(WaysInProvider);
