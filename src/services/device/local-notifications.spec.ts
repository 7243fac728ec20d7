/*
 * Moves a fake clock past the times of reminders and looks at what reaches the system's
 * notifications. A double stands for the system: it records what is shown, holds the permission
 * and lets a test play a tap. Timers start looks that read the database asynchronously, so the
 * tests either await a look of their own or poll for the result.
 */
import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import {
  type SystemNotification,
  SystemNotificationsProvider,
} from '@/platform/system-notifications';
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import {
  type CoreLocalNotification,
  CoreLocalNotifications,
  CoreLocalNotificationsProvider,
} from './local-notifications';

/**
 * Months count from 0: this is 3 March 2026 at 14:00, local time.
 */
const NOW = new Date(2026, 2, 3, 14).getTime();
const HOUR = 3_600_000;

class SystemNotificationsDouble {
  readonly taps = new Subject<unknown>();
  readonly shown: SystemNotification[] = [];
  permission: 'default' | 'denied' | 'granted' = 'granted';

  isAvailable = () => true;
  isAllowed = () => this.permission === 'granted';

  async askPermission(): Promise<boolean> {
    // A refusal is final, as in browsers that don't ask again; an open question is answered with
    // yes.
    this.permission = this.permission === 'denied' ? 'denied' : 'granted';
    return this.isAllowed();
  }

  async show(notification: SystemNotification): Promise<void> {
    this.shown.push(notification);
  }
}

/**
 * Due in an hour. Reminders that keep the id, component and site replace each other.
 */
const reminder = (changes: Partial<CoreLocalNotification> = {}): CoreLocalNotification => ({
  id: 1,
  component: 'calendar',
  siteId: 'a',
  title: 'Quiz',
  text: 'Starts in an hour',
  at: NOW + HOUR,
  ...changes,
});

describe('CoreLocalNotifications', () => {
  let system: SystemNotificationsDouble;
  // A function, because each test gets a new `system`.
  const titles = () => system.shown.map(({ title }) => title);

  beforeEach(async () => {
    system = new SystemNotificationsDouble();
    TestBed.configureTestingModule({
      providers: [{ provide: SystemNotificationsProvider, useValue: system }],
    });
    await CoreLocalNotifications.initializeDatabase();
    // The database is prepared before this, with real timers. `initialize` follows, so that its
    // first look already goes by the fake time.
    vi.useFakeTimers({ now: NOW, toFake: ['Date', 'setTimeout', 'clearTimeout'] });
    await CoreLocalNotifications.initialize();
  });
  afterEach(() => vi.useRealTimers());

  it('shows each notification once, at its last given time, unless it was cancelled', async () => {
    await CoreLocalNotifications.schedule(reminder({ id: 2, title: 'Later', at: NOW + 2 * HOUR }));
    await CoreLocalNotifications.schedule(reminder({ title: 'Old time' }));
    // Has the key of "Old time" and so replaces its row. The timer for the earlier time stays, and
    // its look will find nothing due.
    await CoreLocalNotifications.schedule(reminder({ title: 'New time', at: NOW + 1.5 * HOUR }));
    await CoreLocalNotifications.schedule(reminder({ id: 3, title: 'Cancelled' }));
    await CoreLocalNotifications.schedule(reminder({ siteId: 'b', title: 'Removed site' }));
    await CoreLocalNotifications.cancel('calendar', 3, 'a');
    await CoreLocalNotifications.cancelSiteNotifications('b');

    vi.advanceTimersByTime(HOUR);
    // Once this look is done, the timer for "New time" is surely set; only then may the clock move
    // on.
    await CoreLocalNotifications.rescheduleAll();
    expect(titles()).toEqual([]);

    vi.advanceTimersByTime(HOUR / 2);
    await vi.waitFor(() => expect(titles()).toEqual(['New time']));
    // The look that showed "New time" planned the next one before showing anything, so this half
    // hour reaches "Later" at two hours.
    vi.advanceTimersByTime(HOUR / 2);
    await vi.waitFor(() => expect(titles()).toEqual(['New time', 'Later']));
    await CoreLocalNotifications.rescheduleAll();
    expect(titles()).toHaveLength(2);
  });

  it('shows at the next start what came due while the app was closed, but nothing older than a week', async () => {
    await CoreLocalNotifications.schedule(reminder({ id: 1, title: 'Stale', at: NOW + HOUR }));
    await CoreLocalNotifications.schedule(reminder({ id: 2, title: 'Due', at: NOW + 48 * HOUR }));
    // Changes the date without firing timers, as if the app had been closed. After 8 days the
    // limit lies 24 hours after `NOW`: "Stale" at 1 hour is deleted, "Due" at 48 hours is still
    // shown.
    vi.setSystemTime(NOW + 8 * 24 * HOUR);

    // A second instance plays the new start; it knows the reminders only from the database.
    await TestBed.runInInjectionContext(() => new CoreLocalNotificationsProvider()).initialize();

    await vi.waitFor(() => expect(titles()).toEqual(['Due']));
  });

  it('waits for the permission, and says what to do when it may not ask', async () => {
    system.permission = 'denied';
    // Already due, but without permission the row stays in the table instead of being dropped.
    await CoreLocalNotifications.schedule(reminder({ at: NOW }));
    await expect(CoreLocalNotifications.openNotificationSettings()).rejects.toThrow(
      'core.notificationsblocked',
    );
    expect(titles()).toEqual([]);

    system.permission = 'default';
    // Once allowed, this awaits a look itself, so the reminder is there without polling.
    await CoreLocalNotifications.openNotificationSettings();
    expect(titles()).toEqual(['Quiz']);
  });

  it('obeys the sound setting, and hands a tap to the component', async () => {
    const opened = vi.fn();
    CoreLocalNotifications.registerClick('calendar', opened);
    // Set before the look, since the sound is read when a notification is shown, not when it is
    // scheduled.
    await CoreConfig.set(CoreConstants.SETTINGS_NOTIFICATION_SOUND, 0);
    await CoreLocalNotifications.schedule(reminder({ at: NOW, data: { eventId: 7 } }));
    await CoreLocalNotifications.rescheduleAll();

    expect(system.shown[0].isSilent).toBe(true);
    // The system hands back the data it was given. The callback runs only after the start is done
    // and the features are loaded, hence the polling.
    system.taps.next(system.shown[0].data);
    await vi.waitFor(() =>
      expect(opened).toHaveBeenCalledWith({
        siteId: 'a',
        component: 'calendar',
        id: 1,
        data: { eventId: 7 },
      }),
    );
  });
});
