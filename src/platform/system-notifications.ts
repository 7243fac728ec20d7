import { Injectable } from '@angular/core';
import { Observable, defer, filter, fromEvent, merge, switchMap } from 'rxjs';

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
  /** Emits the data of notifications that were tapped, also of the one that opened the app. */
  readonly taps: Observable<unknown> = merge(
    defer(() => this.takeTapped()),
    fromEvent<MessageEvent>(navigator.serviceWorker ?? [], 'message').pipe(
      filter(({ data }) => data === 'notification tapped'),
      switchMap(() => this.takeTapped()),
    ),
  ).pipe(
    filter((data) => data !== undefined),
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

  /** The service worker leaves the data of a tap in a cache: the app may not be running. */
  private async takeTapped(): Promise<unknown> {
    const cache = await globalThis.caches?.open('notifications');
    const tapped = await cache?.match('tapped');
    await cache?.delete('tapped');

    return tapped?.json();
  }
}

export const SystemNotifications = makeSingleton(SystemNotificationsProvider);
