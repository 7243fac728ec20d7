import type { BrowserContext, Page, Worker } from '@playwright/test';

import type { DemoSiteControl } from '../../demo-site/control.ts';

/** What these tests use of a service worker: the types of pages and of workers can't stand side by side. */
interface WorkerScope extends EventTarget {
  registration: {
    showNotification(title: string, options: NotificationOptions): Promise<void>;
    getNotifications(): Promise<Shown[]>;
  };
  clients: { openWindow(address: string): Promise<unknown> };
  WindowClient: { prototype: { focus(): Promise<unknown> } };
  ExtendableEvent: typeof Event;
}

interface Shown extends NotificationOptions {
  title: string;
  close(): void;
}

/** Plays the push service of the device and its list of notifications, which test browsers don't have. */
export class PushService {
  private readonly context: BrowserContext;

  constructor(context: BrowserContext) {
    this.context = context;
  }

  /** Before the app starts: the user lets it show notifications, and it gets an address. */
  async start(): Promise<void> {
    await this.context.addInitScript(() => {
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

  /** Brings what the site has sent last, also while the app is closed. */
  async deliver(page: Page, origin: string, site: DemoSiteControl, index = -1): Promise<void> {
    const push = (await site.pushes()).at(index);
    await this.send(page, origin, push!.message);
  }

  async send(page: Page, origin: string, message: unknown): Promise<void> {
    const devTools = await this.context.newCDPSession(page);
    const registrationId = await new Promise<string>((resolve) => {
      devTools.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
        const own = registrations.find(({ scopeURL }) => scopeURL.startsWith(origin));
        if (own) {
          resolve(own.registrationId);
        }
      });
      void devTools.send('ServiceWorker.enable');
    });
    const data = JSON.stringify(message);
    await devTools.send('ServiceWorker.deliverPushMessage', { origin, registrationId, data });
    await devTools.detach();
  }

  /** Once the app's service worker runs: keeps what it shows. */
  async watchNotifications(): Promise<void> {
    await this.worker().evaluate(() => {
      const worker = self as unknown as WorkerScope;
      let shown: Shown[] = [];
      Object.assign(worker.registration, {
        showNotification: async (title: string, options: NotificationOptions) => {
          const entry = {
            title,
            ...options,
            close: () => (shown = shown.filter((o) => o !== entry)),
          };
          shown = [...shown.filter(({ tag }) => tag !== options.tag), entry];
        },
        getNotifications: async ({ tag }: { tag?: string } = {}) =>
          shown.filter((entry) => !tag || entry.tag === tag),
      });
      // Without a real tap, browsers neither open nor show windows.
      worker.clients.openWindow = async () => null;
      worker.WindowClient.prototype.focus = async function focus() {
        return this;
      };
    });
  }

  shownTitles(): Promise<string[]> {
    return this.worker().evaluate(async () => {
      const { registration } = self as unknown as WorkerScope;
      return (await registration.getNotifications()).map(({ title }) => title);
    });
  }

  /** Taps a notification. With the app closed, the test has to open it. */
  async tap(title: string): Promise<void> {
    await this.worker().evaluate(async (wanted) => {
      const worker = self as unknown as WorkerScope;
      const all = await worker.registration.getNotifications();
      const notification = all.find((entry) => entry.title === wanted);
      worker.dispatchEvent(
        Object.assign(new worker.ExtendableEvent('notificationclick'), { notification }),
      );
    }, title);
  }

  private worker(): Worker {
    return this.context.serviceWorkers()[0];
  }
}
