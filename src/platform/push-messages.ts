import { Injectable } from '@angular/core';
import { defer, filter, fromEvent, map, merge, mergeAll, type Observable, share } from 'rxjs';

import { makeSingleton } from './singleton';
import { SystemNotifications } from './system-notifications';
import { inUiZone } from './ui-zone';

/** Where this device can be reached, and the keys that nobody but it can undo. */
export interface PushAddress {
  id: string;
  publicKey: string;
  authKey: string;
}

/** What the service worker needs to know to show messages while the app is closed. */
export interface PushRules {
  /** The accounts, by the names under which their sites push. Messages for others aren't shown. */
  accounts: Record<string, string>;
  isSilent: boolean;
}

/** Messages that a push service brings to the device, also while the app is closed. The service worker shows them. */
@Injectable({ providedIn: 'root' })
export class PushMessagesProvider {
  /** Emits each message that arrives while the app runs. */
  readonly arriving: Observable<unknown> = fromEvent<MessageEvent>(
    navigator.serviceWorker ?? [],
    'message',
  ).pipe(
    filter(({ data }) => !!data?.push),
    map(({ data }) => data.push),
  );
  /**
   * The same, after what came while the app was closed: the last message of each kind for each account. Only those who
   * listen first get these.
   */
  readonly received: Observable<unknown> = merge(
    defer(() => this.takeMissed()).pipe(mergeAll()),
    this.arriving,
  ).pipe(share(), inUiZone);
  /** Emits each message that was tapped, also the one that opened the app. */
  readonly taps: Observable<unknown> = SystemNotifications.taps.pipe(
    map((data) => (data as { push?: unknown }).push),
    filter((push) => !!push),
  );

  private address?: PushAddress;

  constructor() {
    // A page that was closed or loaded again has left it open.
    void this.setOpenConversation();
  }

  /** The address, once it is known. */
  getAddress(): PushAddress | undefined {
    return this.address;
  }

  /** Gets an address from the browser's push service, for messages of whom the key belongs to. Fails where there is none. */
  async openAddress(serverKey: string): Promise<PushAddress> {
    const manager = (await navigator.serviceWorker.ready).pushManager;
    const subscription =
      (await manager.getSubscription()) ??
      (await manager.subscribe({ userVisibleOnly: true, applicationServerKey: serverKey }));
    const { endpoint = '', keys = {} } = subscription.toJSON();
    this.address = { id: endpoint, publicKey: keys['p256dh'], authKey: keys['auth'] };

    return this.address;
  }

  /** Nothing that is sent to the address arrives any more. This also works without a connection. */
  async closeAddress(): Promise<void> {
    this.address = undefined;
    const worker = await navigator.serviceWorker?.getRegistration();
    await (await worker?.pushManager?.getSubscription())?.unsubscribe();
  }

  async setRules(rules: PushRules): Promise<void> {
    const cache = await globalThis.caches?.open('notifications');
    await cache?.put('rules', Response.json(rules));
  }

  /** No message is shown any more. This needs no room. */
  async forgetRules(): Promise<void> {
    await globalThis.caches?.delete('notifications');
  }

  /** Says which conversation people see now, so that its messages aren't announced as well. */
  async setOpenConversation(conversation?: { site: string; id: number }): Promise<void> {
    const cache = await globalThis.caches?.open('notifications');
    await (conversation
      ? cache?.put('conversation', Response.json(conversation))
      : cache?.delete('conversation'));
  }

  private async takeMissed(): Promise<unknown[]> {
    const cache = await globalThis.caches?.open('notifications');
    const missed = (await cache?.matchAll('missed', { ignoreSearch: true })) ?? [];
    await cache?.delete('missed', { ignoreSearch: true });

    return Promise.all(missed.map((push) => push.json()));
  }
}

export const PushMessages = makeSingleton(PushMessagesProvider);
