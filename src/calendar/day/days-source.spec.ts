import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { dayjs } from '@/services/time/dayjs';
import { TestAccounts } from '@/testing/accounts';
import { noFilter } from '../event';
import { AddonCalendarDaySlidesItemsManagerSource } from './days-source';
import { AddonCalendarEventsSource, dayKey } from './events-source';

it('holds on to no day whose page was left before the site has answered', async () => {
  const accounts = new TestAccounts();
  const siteId = await accounts.signIn('https://school.example');
  const { promise: asked, resolve: ask } = Promise.withResolvers<void>();
  const { promise: answer, resolve: give } = Promise.withResolvers<{ events: [] }>();
  accounts.sites.answers.core_calendar_get_calendar_day_view = () => {
    ask();
    return answer;
  };
  const date = dayjs().startOf('day');
  const days = new AddonCalendarDaySlidesItemsManagerSource(siteId, noFilter, date);

  const reading = days.load();
  await asked;
  days.forgetRelatedSources();
  give({ events: [] });
  await reading;

  const events = CoreItemsSourcesTracker.getSource(AddonCalendarEventsSource, [dayKey(date)]);
  expect(events).toBeUndefined();
});
