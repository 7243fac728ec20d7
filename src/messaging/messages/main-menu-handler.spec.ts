import { CoreMainMenuProvider } from '@/mainmenu/main-menu';
import { CoreEvents } from '@/services/events/events';
import { TestAccounts } from '@/testing/accounts';
import { AddonMessagesMainMenuHandler } from './main-menu-handler';
import { CONTACT_REQUESTS_COUNT_EVENT, UNREAD_CONVERSATION_COUNTS_EVENT } from './services/events';

it('shows how much waits for the current account, and whether there is more', async () => {
  const accounts = new TestAccounts();
  const other = await accounts.signIn('https://college.example');
  const current = await accounts.signIn('https://school.example');
  const published: number[] = [];
  CoreEvents.on(CoreMainMenuProvider.MAIN_MENU_HANDLER_BADGE_UPDATED, ({ value }) =>
    published.push(value),
  );
  const badge = () => AddonMessagesMainMenuHandler.getDisplayData().badge;
  const count = (siteId: string, individual: number, orMore = false) => {
    const counts = { favourites: 1, individual, group: 0, self: 0, orMore, siteId };
    CoreEvents.trigger(UNREAD_CONVERSATION_COUNTS_EVENT, counts, siteId);
  };
  expect(badge()).toBe('');

  count(current, 98, true);
  expect(badge()).toBe('99+');
  count(other, 7);
  CoreEvents.trigger(CONTACT_REQUESTS_COUNT_EVENT, { count: 2, siteId: other }, other);
  expect(badge()).toBe('99+');
  count(current, 98);
  expect(badge()).toBe('99');
  CoreEvents.trigger(CONTACT_REQUESTS_COUNT_EVENT, { count: 2, siteId: current }, current);
  expect(badge()).toBe('101');
  expect(published).toEqual([99, 101]);
});
