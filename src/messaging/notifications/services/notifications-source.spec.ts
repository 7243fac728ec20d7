import { AddonNotifications, type AddonNotificationsNotification } from './notifications';
import { AddonNotificationsNotificationsSource } from './notifications-source';

it('finds an old notification in a few steps', async () => {
  const all = Array.from(
    { length: 2000 },
    (_, index) => ({ id: 2000 - index, timecreated: 0 }) as AddonNotificationsNotification,
  );
  const read = vi
    .spyOn(AddonNotifications, 'getNotificationsWithStatus')
    .mockImplementation(async (_, { offset = 0, limit = 0 } = {}) =>
      all.slice(offset, offset + limit),
    );

  const source = new AddonNotificationsNotificationsSource();
  expect((await source.find(3))?.id).toBe(3);
  expect(read.mock.calls.length).toBeLessThan(10);
  expect(await source.find(9999)).toBeUndefined();
});
