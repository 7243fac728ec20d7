import { TestBed } from '@angular/core/testing';

import { CoreConstants } from '@/services/constants';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { dayjs } from '@/services/time/dayjs';
import { TestAccounts } from '@/testing/accounts';
import { CALENDAR_TABLES } from '../calendar-tables';
import { type AddonCalendarEvent, noFilter } from '../event';
import { CALENDAR_GROUP, EVENT } from '../services/offline';
import { AddonCalendarMonthSlidesItemsManagerSource } from './months-source';

it('shows unsent events in a month that was never read, as the filter lets them through', async () => {
  TestBed.configureTestingModule({
    providers: [CALENDAR_TABLES],
  });
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  accounts.sites.isOffline = true;
  // Clocks change on 28 March in many places.
  const event = {
    name: 'Learn <table>',
    eventtype: 'user',
    timestart: dayjs('2027-03-25T19:00').unix(),
    description: { text: '', format: 1, itemid: 0 },
    location: '',
    duration: 0,
    repeat: true,
    repeats: 2,
    timezone: 'UTC',
  } as const;
  const toSend = { siteId, id: '-1', group: CALENDAR_GROUP, data: { event, names: {} } };
  await CoreOfflineSend.run(EVENT, toSend);

  const filter = noFilter();
  const date = dayjs('2027-03-01');
  const source = new AddonCalendarMonthSlidesItemsManagerSource(siteId, () => filter, date);
  await source.fetchData();
  const readDays = async (preferOffline: boolean) => {
    const { weeks } = await source.loadItemData(
      source.getNextItem({ date: dayjs('2027-02-01') }),
      preferOffline,
    );
    return weeks!
      .flatMap(({ days }) => days)
      .flatMap(({ mday, listed }) => listed.map(({ name, time }) => `${mday} ${name} ${time}`));
  };
  for (const preferOffline of [false, true]) {
    expect(await readDays(preferOffline)).toEqual(['25 Learn <table> core.strftimetime']);
  }
  // Its answer got lost: the site may have both weeks already, with or without regard to the clocks.
  const second = dayjs('2027-04-01T19:00').unix();
  const others = [second, event.timestart + CoreConstants.SECONDS_WEEK, second + 7200];
  const { events } = source.data.merge(
    dayjs('2027-04-01'),
    others.map((timestart, id) => ({ ...event, id, timestart }) as unknown as AddonCalendarEvent),
  );
  expect(events.map(({ id }) => id)).toEqual([-1, 2]);

  filter.user = false;
  filter.filtered = true;
  expect(await readDays(true)).toEqual([]);
});
