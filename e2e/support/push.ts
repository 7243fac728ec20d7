import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { BrowserContext, Page, Worker } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';
import type { AppServer } from './app-server.ts';

/** What these tests use of a service worker: the types of pages and of workers can't stand side by side. */
interface WorkerScope extends EventTarget {
  registration: { getNotifications(): Promise<{ title: string }[]> };
  ExtendableEvent: typeof Event;
  clients: { matchAll(): Promise<unknown[]> };
}

/**
 * The device's list of notifications, which test browsers don't have, for pages and the service worker. It outlives both.
 * Without a real tap, browsers neither open nor show windows.
 */
const notifications = `{
  const open = () => caches.open('shown to a test');
  const read = async () => (await (await open()).match('list'))?.json() ?? [];
  const write = async (list) => (await open()).put('list', Response.json(list));
  const without = async (tag) => (await read()).filter((entry) => entry.tag !== tag);
  Object.assign(ServiceWorkerRegistration.prototype, {
    showNotification: async (title, options) =>
      write([...(await without(options.tag)), { title, ...options }]),
    getNotifications: async ({ tag } = {}) =>
      (await read())
        .filter((entry) => !tag || entry.tag === tag)
        .map((entry) => ({ ...entry, close: async () => write(await without(entry.tag)) })),
  });
  if (self.clients) {
    clients.openWindow = async () => null;
    WindowClient.prototype.focus = async function () { return this; };
  }
}`;

/** Plays the push service of the device and its list of notifications. */
export class PushService {
  private readonly context: BrowserContext;
  private readonly server: AppServer;
  /** A page that isn't the app's, so that the app can be closed. */
  private outside!: Page;

  constructor(context: BrowserContext, server: AppServer) {
    this.context = context;
    this.server = server;
  }

  /** Before the app starts: the user lets it show notifications, and it gets an address. */
  async start(): Promise<void> {
    const { context, server } = this;
    server.configuration = { ...server.configuration, pushserverkey: 'key' };
    // Without files of the app to store first, the worker is there at once.
    const worker = readFileSync(join(server.folder, 'sw.js'), 'utf8').replace(
      /const APP_FILES = {[^;]*};/,
      'const APP_FILES = {};',
    );
    server.replaced.set('sw.js', `${worker}\n${notifications}`);
    this.outside = await context.newPage();
    await context.addInitScript(`if (self.caches) ${notifications}`);
    await context.addInitScript(() => {
      Object.defineProperty(Notification, 'permission', { value: 'granted' });
      const key = 'test push address';
      const read = () => {
        const endpoint = localStorage.getItem(key);
        return (
          endpoint && {
            toJSON: () => ({ endpoint, keys: { p256dh: 'public', auth: 'auth' } }),
            unsubscribe: async () => {
              localStorage.removeItem(key);
              return true;
            },
          }
        );
      };
      Object.assign(PushManager.prototype, {
        getSubscription: async () => read(),
        subscribe: async () => {
          localStorage.setItem(key, `https://push.example/${crypto.randomUUID()}`);
          return read();
        },
      });
    });
  }

  /** Brings what the site has sent last, also while the app is closed. Another site may have changed it. */
  async deliver(site: DemoSiteControl, change: Record<string, unknown> = {}): Promise<void> {
    const push = (await site.pushes()).at(-1);
    const devTools = await this.context.newCDPSession(this.outside);
    const registrationId = await new Promise<string>((resolve) => {
      devTools.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
        const own = registrations.find(({ scopeURL }) => scopeURL === this.server.url);
        if (own) {
          resolve(own.registrationId);
        }
      });
      void devTools.send('ServiceWorker.enable');
    });
    await devTools.send('ServiceWorker.deliverPushMessage', {
      origin: this.server.url,
      registrationId,
      data: JSON.stringify({ ...push!.message, ...change }),
    });
    await devTools.detach();
  }

  shownTitles(): Promise<string[]> {
    return this.inWorker((worker) =>
      worker.evaluate(async () => {
        const { registration } = self as unknown as WorkerScope;
        return (await registration.getNotifications()).map(({ title }) => title);
      }),
    );
  }

  /** Taps a notification. With the app closed, the test has to open it. */
  async tap(title: string): Promise<void> {
    await this.inWorker((worker) =>
      worker.evaluate(async (wanted) => {
        const scope = self as unknown as WorkerScope;
        const all = await scope.registration.getNotifications();
        const notification = all.find((entry) => entry.title === wanted);
        scope.dispatchEvent(
          Object.assign(new scope.ExtendableEvent('notificationclick'), { notification }),
        );
      }, title),
    );
  }

  /** How many pages of the app the service worker still knows. A closed one goes a moment later. */
  openPages(): Promise<number> {
    return this.inWorker((worker) =>
      worker.evaluate(
        async () => (await (self as unknown as WorkerScope).clients.matchAll()).length,
      ),
    );
  }

  /** The number on the app's icon. */
  badge(): Promise<number> {
    return this.inWorker((worker) =>
      worker.evaluate(async () => {
        const cache = await caches.open('notifications');
        return (await cache.match('badge'))?.json() ?? 0;
      }),
    );
  }

  /** Without pages the browser may end the worker at any time, and one that has ended may never answer. */
  private async inWorker<Result>(task: (worker: Worker) => Promise<Result>): Promise<Result> {
    const isOwn = (worker: Worker) => worker.url().startsWith(this.server.url);
    const run = () => task(this.context.serviceWorkers().findLast(isOwn)!);
    const giveUp = new Promise<never>((_, reject) => setTimeout(reject, 3000));
    try {
      return await Promise.race([run(), giveUp]);
    } catch {
      const devTools = await this.context.newCDPSession(this.outside);
      await devTools.send('ServiceWorker.enable');
      await devTools.send('ServiceWorker.startWorker', { scopeURL: this.server.url });
      await devTools.detach();
      return run();
    }
  }
}
