import { Injectable } from '@angular/core';
import { Observable, ReplaySubject, defer, filter, fromEvent, merge, share, switchMap } from 'rxjs';

import { makeSingleton } from './singleton';
import { inUiZone } from './ui-zone';

export interface SystemNotification {
  title: string;
  text: string;
  /** Takes the place of an earlier notification with the same tag. */
  tag: string;
  isSilent: boolean;
  /** Comes back with a tap. */
  data: unknown;
}

/** Notifications in the device's own list. They stay there when the app is closed, and a tap opens it again. */
@Injectable({ providedIn: 'root' })
export class SystemNotificationsProvider {
  /**
   * Emits the data of notifications that were tapped, also of the one that opened the app. All who ask get every tap,
   * however late they come, and pick their own.
   */
  readonly taps: Observable<unknown> = merge(
    defer(() => this.takeTapped()),
    fromEvent<MessageEvent>(navigator.serviceWorker ?? [], 'message').pipe(
      filter(({ data }) => data === 'notification tapped'),
      switchMap(() => this.takeTapped()),
    ),
  ).pipe(
    filter((data) => !!data),
    share({ connector: () => new ReplaySubject(), resetOnRefCountZero: false }),
    inUiZone,
  );

  isAvailable(): boolean {
    return 'Notification' in window && 'serviceWorker' in navigator;
  }

  isAllowed(): boolean {
    return this.isAvailable() && Notification.permission === 'granted';
  }

  /** Asks the user, unless they have answered before. Browsers want this to follow a tap. */
  async askPermission(): Promise<boolean> {
    return this.isAvailable() && (await Notification.requestPermission()) === 'granted';
  }

  async show({ title, text, tag, isSilent, data }: SystemNotification): Promise<void> {
    const worker = await navigator.serviceWorker.getRegistration();
    if (!worker) {
      throw new Error('The service worker is not there yet');
    }
    await worker.showNotification(title, {
      body: text,
      tag,
      silent: isSilent,
      icon: 'assets/img/icon-192.png',
      data,
    });
  }

  /** Takes back those that are still in the device's list. */
  async close(isMeant: (data: unknown) => boolean): Promise<void> {
    const worker = await navigator.serviceWorker?.getRegistration();
    const shown = (await worker?.getNotifications()) ?? [];
    shown.filter(({ data }) => isMeant(data)).forEach((notification) => notification.close());
  }

  /** Shows on the app's icon how much is unread, where the device can. The service worker counts on from there. */
  async setBadge(count: number): Promise<void> {
    const cache = await globalThis.caches?.open('notifications');
    await cache?.put('badge', Response.json(count));
    await (count ? navigator.setAppBadge?.(count) : navigator.clearAppBadge?.());
  }

  /** The service worker leaves the data of a tap in a cache: the app may not be running. */
  private async takeTapped(): Promise<unknown> {
    const cache = await globalThis.caches?.open('notifications');
    const tapped = await cache?.match('tapped');
    await cache?.delete('tapped');

    return tapped?.json();
  }
}

export const SystemNotifications = makeSingleton(SystemNotificationsProvider);
