import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { CoreNetworkProvider } from '@/platform/network';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { CoreCronDelegate, CoreCronDelegateService, type CoreCronHandler } from './cron-delegate';
import { CronTimes } from './cron-times';

const MINUTE = CoreConstants.MILLISECONDS_MINUTE;

class NetworkDouble {
  readonly changes = new Subject<void>();
  online = true;
  limited = false;

  isOnline = () => this.online;
  isNetworkAccessLimited = () => this.limited;
  onChange = () => this.changes;
  noteAnswer = () => {};

  change(state: { online?: boolean; limited?: boolean }): void {
    Object.assign(this, state);
    this.changes.next();
  }
}

describe('CoreCronDelegate', () => {
  let accounts: TestAccounts;
  let network: NetworkDouble;
  let school: string;
  let college: string;
  /** The runs since somebody last looked, as "handler account". */
  let runs: string[];

  const handler = (name: string, changes: Partial<CoreCronHandler> = {}): CoreCronHandler => ({
    name,
    getInterval: () => 10 * MINUTE,
    execute: async (siteId, force) => {
      const account = siteId === school ? 'school' : 'college';
      runs.push(`${name} ${account}${force ? ' forced' : ''}`);
    },
    ...changes,
  });
  /** Lets the time pass, and all that follows from it. */
  const pass = async (minutes: number) => {
    for (let minute = 0; minute < minutes; minute++) {
      vi.advanceTimersByTime(MINUTE);
      await settle();
    }
    return runs.splice(0);
  };
  const settle = async () => {
    do {
      await new Promise((resolve) => setTimeout(resolve, 10));
    } while (CoreCronDelegate['isLooking']);
  };

  beforeEach(async () => {
    runs = [];
    accounts = new TestAccounts();
    network = new NetworkDouble();
    TestBed.overrideProvider(CoreNetworkProvider, { useValue: network });
    school = await accounts.signIn('https://school.example');
    college = await accounts.signIn('https://college.example');
    vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
    CoreCronDelegate.initialize();
  });
  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('synchronises every account in its time, and does other work for the current one', async () => {
    CoreCronDelegate.register(handler('sync'));
    CoreCronDelegate.register(handler('badge', { isSync: () => false, getInterval: () => MINUTE }));

    expect(await pass(1)).toEqual(['sync college', 'sync school', 'badge college']);
    expect(await pass(9)).toEqual(Array(9).fill('badge college'));
    expect(await pass(1)).toEqual(['sync college', 'sync school', 'badge college']);

    await CoreSites.setSiteLoggedOut(college, true);
    await pass(9);
    expect(await pass(1)).toEqual(['sync school']);
  });

  it('makes up for what became due while the app was closed or asleep, and for nothing else', async () => {
    const handlers = [handler('daily', { getInterval: () => 24 * 60 * MINUTE }), handler('often')];
    handlers.forEach((each) => CoreCronDelegate.register(each));
    await pass(1);
    const nextStart = new CoreCronDelegateService();
    handlers.forEach((each) => nextStart.register(each));
    await nextStart['runDue']();
    expect(runs).toEqual([]);

    vi.setSystemTime(Date.now() + 60 * MINUTE);
    await nextStart['runDue']();
    expect(runs.splice(0)).toEqual(['often college', 'often school']);

    vi.setSystemTime(Date.now() + 60 * MINUTE);
    document.dispatchEvent(new Event('visibilitychange'));
    await settle();
    expect(runs.splice(0)).toEqual(['often college', 'often school']);

    // What waits to be sent doesn't wait for its turn when the app is opened.
    CoreCronDelegate.catchUp();
    await settle();
    expect(runs).toHaveLength(4);
  });

  it('forgets accounts that were removed while the app closed', async () => {
    await CronTimes.setNext('sync', 'gone', MINUTE);
    await pass(1);
    expect(await (await CronTimes.open()).getRecords('cron_times', { siteId: 'gone' })).toEqual([]);
  });

  it('waits for a good connection, and then synchronises at once', async () => {
    CoreCronDelegate.register(handler('sync'));
    await pass(1);
    network.change({ online: false });
    expect(await pass(20)).toEqual([]);
    network.change({ online: true, limited: true });
    expect(await pass(1)).toEqual([]);

    await CoreConfig.set(CoreConstants.SETTINGS_SYNC_ONLY_ON_WIFI, 0);
    expect(await pass(1)).toEqual(['sync college', 'sync school']);

    // However short the interruption.
    network.change({ online: false });
    network.change({ online: true });
    await settle();
    expect(runs).toEqual(['sync college', 'sync school']);
  });

  it('waits in Firefox until its code can be loaded, which never asks again for what didn’t come', async () => {
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Firefox/153.0');
    const request = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('No connection'));
    CoreCronDelegate.register(handler('sync'));
    expect(await pass(2)).toEqual([]);

    const page = '<script type="module" src="main.js"></script>';
    request.mockImplementation(async () => new Response(page));
    expect(await pass(1)).toEqual(['sync college', 'sync school']);
  });

  it('begins nothing more once the connection has gone, and does it when that is back', async () => {
    const cutOff = async () => {
      runs.push('first');
      network.change({ online: false });
    };
    CoreCronDelegate.register(handler('first', { execute: cutOff }));
    CoreCronDelegate.register(handler('second'));
    expect(await pass(1)).toEqual(['first']);

    CoreCronDelegate.register(handler('first'));
    network.change({ online: true });
    await settle();
    expect(runs).toContain('second college');
  });

  it('tries again soon after a failure, which keeps nobody else from working', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const execute = vi.fn().mockRejectedValue(new Error());
    CoreCronDelegate.register(handler('failing', { execute, getInterval: undefined }));
    CoreCronDelegate.register(handler('sync'));

    expect(await pass(1)).toEqual(['sync college', 'sync school']);
    expect(execute).toHaveBeenCalledTimes(2);
    await pass(4);
    expect(execute).toHaveBeenCalledTimes(2);
    await pass(1);
    expect(execute).toHaveBeenCalledTimes(4);
  });

  it('gives a site that fails more time after each try, and then goes on as before', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    let isClosed = true;
    const execute = async (siteId: string) => {
      runs.push(siteId === school ? 'school' : 'college');
      if (isClosed && siteId === school) {
        throw new Error();
      }
    };
    CoreCronDelegate.register(handler('often', { execute, getInterval: () => MINUTE }));
    const countRuns = async (minutes: number) =>
      (await pass(minutes)).filter((name) => name === 'school').length;

    // After 1, 2 and 4 minutes, and then every 5.
    expect(await countRuns(13)).toBe(5);
    isClosed = false;
    await pass(5);
    expect(await countRuns(5)).toBe(5);
  });

  it('runs one account when the user asks, never twice at once', async () => {
    let end = () => {};
    let atOnce = 0;
    const execute = vi.fn(async () => {
      expect(++atOnce).toBe(1);
      await new Promise<void>((resolve) => (end = resolve));
      atOnce--;
    });
    network.limited = true;
    CoreCronDelegate.register(handler('slow', { execute, canManualSync: () => false }));
    CoreCronDelegate.register(handler('sync'));
    CoreCronDelegate.register(handler('badge', { isSync: () => false }));

    await CoreCronDelegate.runForSite(school, { force: true, manualOnly: true });
    expect(runs.splice(0)).toEqual(['sync school forced']);
    await CoreCronDelegate.runForSite(school);
    expect(runs.splice(0)).toEqual(['badge school']);

    const both = [1, 2].map(() => CoreCronDelegate.runForSite(school, { force: true }));
    await settle();
    expect(execute).toHaveBeenCalledTimes(1);
    end();
    await settle();
    expect(execute).toHaveBeenCalledTimes(2);
    end();
    await Promise.all(both);

    CoreCronDelegate.register(
      handler('sync', { execute: () => Promise.reject(new Error('not sent')) }),
    );
    const failing = CoreCronDelegate.runForSite(school, { force: true, manualOnly: true });
    await expect(failing).rejects.toThrow('not sent');
  });
});
