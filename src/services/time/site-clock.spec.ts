import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { Countdown } from './countdown';
import { SiteClock, whenDone } from './site-clock';

const HOUR = 3600;

/** The site's time, and when this began. */
let sites: TestAccounts;
let siteTime: () => number;
let clock: SiteClock;

beforeEach(async () => {
  sites = new TestAccounts();
  const siteId = await sites.signIn('https://school.example');
  vi.useFakeTimers({ now: 1_800_000_000_000 });
  // The device is ten minutes late.
  const lead = 600 + 1_800_000_000;
  siteTime = () => Math.floor(lead + performance.now() / 1000);
  sites.sites.answers.core_site_get_time = () => ({ timenow: siteTime() });
  clock = await SiteClock.of(siteId);
  await clock.verify();
});
afterEach(() => {
  setHidden(false);
  vi.useRealTimers();
});

function setHidden(isHidden: boolean): void {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
  document.dispatchEvent(new Event('visibilitychange'));
}
const setDeviceClock = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000);

it('tells the time of the site, whatever is done to the clock of the device', async () => {
  expect(clock.now).toBeCloseTo(siteTime(), 0);
  vi.advanceTimersByTime(HOUR * 1000);
  setDeviceClock(HOUR);
  expect(clock.now).toBeCloseTo(siteTime(), 0);
  setDeviceClock(-3 * HOUR);
  expect(clock.now).toBeCloseTo(siteTime(), 0);
  expect(clock.isDoubtful).toBe(true);
});

it('has nobody wait again for a site that keeps silent', async () => {
  vi.advanceTimersByTime(HOUR * 1000);
  sites.sites.answers.core_site_get_time = () => new Promise<never>(() => {});
  void clock.verify();
  await vi.advanceTimersByTimeAsync(5000);
  let isOver = false;
  void clock.verify().then(() => (isOver = true));
  await vi.advanceTimersByTimeAsync(100);
  expect(isOver).toBe(true);
});

it('says when something was done that has waited, to sites that ask', async () => {
  const site = await CoreSites.getSite();
  const isNew = vi.spyOn(site, 'isVersionGreaterEqualThan').mockReturnValue(true);
  const done = clock.now;
  expect(await whenDone(site, done)).toEqual({});
  vi.advanceTimersByTime(10_000);
  expect(await whenDone(site, done)).toEqual({ time: Math.floor(done) });
  // Its former version was on its way then, and has just arrived.
  expect(await whenDone(site, done, { left: 0, arrival: clock.now })).toEqual({});
  vi.advanceTimersByTime(HOUR * 1000);
  expect(await whenDone(site, done)).toEqual({ time: Math.floor(done) });
  isNew.mockReturnValue(false);
  expect(await whenDone(site, done)).toEqual({});
});

it('counts the time that a locked phone has slept', async () => {
  setHidden(true);
  const before = clock.now;
  // Asleep, only the device's clock goes on.
  setDeviceClock(HOUR);
  setHidden(false);
  expect(clock.now - before).toBeCloseTo(HOUR, 0);
  vi.advanceTimersByTime(5000);
  expect(clock.now - before).toBeCloseTo(HOUR + 5, 0);
});

it('ends only what the site says is over', async () => {
  const onEnd = vi.fn();
  const countdown = new Countdown(clock, { shownFrom: HOUR, onEnd });
  countdown.follow(siteTime() + HOUR + 100);
  const after = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

  await after(90);
  expect(countdown.endTime()).toBeUndefined();
  await after(15);
  expect(countdown.endTime()).toBeDefined();

  // Somebody leaves the app to set the clock. That looks like sleep, but the site knows better.
  setHidden(true);
  setDeviceClock(2 * HOUR);
  setHidden(false);
  await after(10);
  expect(onEnd).not.toHaveBeenCalled();
  expect(clock.now).toBeCloseTo(siteTime(), 0);

  // The teacher gives more time, which passes while the site can't be reached.
  countdown.follow(siteTime() + 2 * HOUR);
  sites.sites.isOffline = true;
  await after(2 * HOUR - 2);
  expect(onEnd).not.toHaveBeenCalled();
  await after(10);
  expect(onEnd).toHaveBeenCalledTimes(1);
  expect(vi.getTimerCount()).toBe(0);
});
