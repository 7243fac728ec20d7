import { TestBed } from '@angular/core/testing';

import { CoreUser } from '@/services/user/user';
import { TestAccounts } from '@/testing/accounts';
import { CoreChronoComponent } from './chrono';
import { CoreTimerComponent } from './timer';

/** How late the clock of the device is, in seconds. */
const DELAY = 600;
let siteTime: () => number;

beforeEach(async () => {
  const accounts = new TestAccounts();
  await accounts.signIn('https://school.example');
  vi.useFakeTimers({
    now: 1_000_000_000,
    toFake: ['Date', 'performance', 'setInterval', 'clearInterval'],
  });
  const start = Date.now() - performance.now();
  siteTime = () => (start + performance.now()) / 1000 + DELAY;
  accounts.sites.answers.core_site_get_time = () => ({ timenow: Math.floor(siteTime()) });
});
afterEach(() => {
  setHidden(false);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

function setHidden(isHidden: boolean): void {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(isHidden);
  document.dispatchEvent(new Event('visibilitychange'));
}

async function createTimer(secondsLeft: number, inputs: Record<string, unknown>) {
  const fixture = TestBed.createComponent(CoreTimerComponent);
  const element: HTMLElement = fixture.nativeElement;
  const finished = vi.fn();
  fixture.componentInstance.finished.subscribe(finished);
  fixture.componentRef.setInput('endTime', siteTime() + secondsLeft);
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.detectChanges();
  await vi.waitFor(() => expect(vi.getTimerCount()).toBe(1));
  const goOn = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    fixture.changeDetectorRef.detectChanges();
  };
  goOn(0.2);

  return { element, finished, goOn };
}

const marksOf = (element: HTMLElement) =>
  [...element.classList].filter((name) => name.startsWith('core-timer-'));

it('marks itself as the end comes near, and tells the end once', async () => {
  const { element, finished, goOn } = await createTimer(1000, {
    timeLeftClassThreshold: 3,
    underTimeClassThresholds: [900, 300],
    timeUpText: '00:00:00',
  });
  expect(marksOf(element)).toEqual([]);
  expect(element.textContent).toContain('00:16:40');
  goOn(100);
  expect(marksOf(element)).toEqual(['core-timer-under-900']);
  goOn(600);
  expect(marksOf(element)).toEqual(['core-timer-under-300']);
  goOn(298);
  expect(marksOf(element)).toEqual(['core-timer-under-300', 'core-timer-timeleft-2']);
  goOn(10);
  expect(marksOf(element)).toEqual(['core-timer-under-300', 'core-timer-timeleft-0']);
  expect(element.textContent).toContain('00:00:00');
  expect(finished).toHaveBeenCalledTimes(1);
});

it('says now and then how much time is left, for those who hear the page', async () => {
  const { element, goOn } = await createTimer(320, { timerText: 'Time left' });
  const said = () => element.querySelector('[role=status]')!.textContent.trim();
  expect(said()).toBe('');
  goOn(21);
  expect(said()).toBe('Time left 5 minutes');
  goOn(15);
  expect(said()).toBe('');

  // Nobody hears a tab in the background.
  setHidden(true);
  goOn(239);
  setHidden(false);
  goOn(1);
  expect(said()).toMatch(/^Time left 4\d seconds$/);
  goOn(10);
  expect(said()).toBe('');
});

it('ends only what the site says is over', async () => {
  const { element, finished, goOn } = await createTimer(1000, {});
  // Somebody leaves the app to set the clock, which looks as if the device had slept.
  setHidden(true);
  vi.setSystemTime(Date.now() + 7_200_000);
  setHidden(false);
  await vi.waitFor(() => {
    goOn(1);
    expect(element.textContent).toMatch('00:16:');
  });
  expect(finished).not.toHaveBeenCalled();
});

it('hides the time for those who want it so, but not at the end', async () => {
  vi.spyOn(CoreUser, 'getUserPreference').mockResolvedValue('1');
  const store = vi.spyOn(CoreUser, 'setUserPreference').mockResolvedValue();
  const { element, goOn } = await createTimer(200, {
    hidable: true,
    timerHiddenPreferenceName: 'quiz_timerhidden',
  });
  const time = () => element.querySelector('.core-timer-time-left');
  expect(time()).toBeNull();
  element.querySelector('button')!.click();
  goOn(1);
  expect(time()).not.toBeNull();
  element.querySelector('button')!.click();
  expect(store.mock.calls).toEqual([
    ['quiz_timerhidden', '0'],
    ['quiz_timerhidden', '1'],
  ]);

  goOn(100);
  expect(time()).not.toBeNull();
  expect(element.querySelector('button')).toBeNull();
  expect(store).toHaveBeenCalledTimes(2);
});

it('runs a stopwatch from where it stood, up to its end', () => {
  const fixture = TestBed.createComponent(CoreChronoComponent);
  const ended = vi.fn();
  fixture.componentInstance.onEnd.subscribe(ended);
  const set = (inputs: Record<string, unknown>) => {
    Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
    fixture.detectChanges();
  };
  const after = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000);
    return fixture.nativeElement.textContent;
  };

  set({ startTime: 3_720_000, endTime: 3_730_000, hours: false, running: true });
  expect(after(5)).toBe('02:05');
  set({ running: false });
  expect(after(5)).toBe('02:05');
  set({ running: true });
  expect(after(5)).toBe('02:10');
  expect(ended).not.toHaveBeenCalled();
  expect(after(5)).toBe('02:10');
  expect(ended).toHaveBeenCalledTimes(1);
  set({ running: false });
  set({ running: true, reset: true });
  expect(after(5)).toBe('02:00');
});
