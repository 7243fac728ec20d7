import { TestBed } from '@angular/core/testing';

import { CoreNetwork } from '@/platform/network';
import { dayjs } from '@/services/time/dayjs';
import { TestAccounts } from '@/testing/accounts';
import type { AddonCalendarSubmittedEvent } from './calendar.contract';
import { CALENDAR_TABLES } from './calendar-tables';
import { CalendarForPlugins, CalendarOfflineForPlugins } from './plugin-services';

it('has scripts of plug-ins change events without a connection', async () => {
  TestBed.configureTestingModule({ providers: [CALENDAR_TABLES] });
  await new TestAccounts().signIn('https://school.example');
  vi.spyOn(CoreNetwork, 'isOnline').mockReturnValue(false);
  const calendar = TestBed.inject(CalendarForPlugins);
  const offline = TestBed.inject(CalendarOfflineForPlugins);
  const choir = { name: 'Choir', timestart: dayjs().add(1, 'day').unix() };
  expect(await offline.hasOfflineData()).toBe(false);

  const reminders = [{ time: 3600 }];
  const saved = await calendar.submitEvent(undefined, choir as AddonCalendarSubmittedEvent, {
    reminders,
  });
  expect(saved).toMatchObject({ sent: false, event: choir });
  expect(await offline.getEvent(saved.event!.id)).toMatchObject(choir);
  await expect(offline.getEvent(5)).rejects.toThrow();

  expect(await calendar.deleteEvent(5, 'Concert')).toBe(false);
  expect(await offline.isEventDeleted(5)).toBe(true);
  expect(await offline.hasOfflineData()).toBe(true);
});
