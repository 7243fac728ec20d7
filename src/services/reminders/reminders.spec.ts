/*
 * Checks how seconds are split into a value and a unit, then takes one reminder through adding,
 * moving and removing across two accounts, with the device's notifications replaced by spies.
 */
import { CoreLocalNotifications } from '@/services/device/local-notifications';
import { TestAccounts } from '@/testing/accounts';
import { CoreReminders, CoreRemindersService, CoreRemindersUnits } from './reminders';

const { MINUTE, HOUR, DAY, WEEK } = CoreRemindersUnits;

// A unit fits only without a remainder: 90 minutes are 5400 seconds, which 3600 doesn't divide, so
// they stay minutes. Zero and `DISABLED` come back unchanged.
it.each([
  [0, 0, MINUTE],
  [90 * MINUTE, 90, MINUTE],
  [12 * HOUR, 12, HOUR],
  [2 * DAY, 2, DAY],
  [2 * WEEK, 2, WEEK],
  [CoreRemindersService.DISABLED, CoreRemindersService.DISABLED, MINUTE],
])('says %i seconds with the largest unit that fits', (seconds, value, unit) => {
  expect(CoreRemindersService.convertSecondsToValueAndUnit(seconds)).toEqual({ value, unit });
});

it('keeps the reminders of each account, and has them shown before their date', async () => {
  const accounts = new TestAccounts();
  const schedule = vi.spyOn(CoreLocalNotifications, 'schedule').mockResolvedValue();
  const cancel = vi.spyOn(CoreLocalNotifications, 'cancel').mockResolvedValue();
  const siteId = await accounts.signIn('https://school.example');
  const date = { component: 'course', instanceId: 2, type: 'coursestart' };
  const words = { title: 'Biology', text: 'Starts' };
  const time = Math.floor(Date.now() / 1000) + 10 * DAY;
  // Notifications take milliseconds, while reminders count in seconds.
  const at = (time - DAY) * 1000;
  await CoreReminders.addReminder({ ...date, time, timebefore: DAY }, words);
  expect(schedule).toHaveBeenCalledWith(
    expect.objectContaining({ ...words, siteId, at, data: date }),
  );

  const [reminder] = await CoreReminders.getReminders(date);
  // The date is now half a day ahead and the reminder a day before it, so its moment passed half a
  // day ago: the row changes, but nothing new is scheduled.
  await CoreReminders.updateReminder({ ...reminder, time: time - 9.5 * DAY }, words);
  expect(schedule).toHaveBeenCalledTimes(1);
  expect(await CoreReminders.getReminders({ ...date, type: 'courseend' })).toEqual([]);
  await accounts.signIn('https://other.example');
  expect(await CoreReminders.getReminders(date)).toEqual([]);

  // The other account is the current one by now, so the first has to be named.
  await CoreReminders.removeReminder(reminder.id, siteId);
  expect(cancel).toHaveBeenCalledWith('course', reminder.id, siteId);
  expect(await CoreReminders.getReminders(date, siteId)).toEqual([]);
});
