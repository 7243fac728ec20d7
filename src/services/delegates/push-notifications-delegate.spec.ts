import { TestBed } from '@angular/core/testing';
import { Subject } from 'rxjs';

import { PushMessagesProvider } from '@/platform/push-messages';
import { TestAccounts } from '@/testing/accounts';
import {
  CorePushNotificationsDelegate,
  type CorePushNotificationsClickHandler,
} from './push-notifications-delegate';

describe('CorePushNotificationsDelegate', () => {
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  it('hands a tap to the first handler that takes it on the site of the notification', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const messages = { received: new Subject<unknown>(), taps: new Subject<unknown>() };
    TestBed.overrideProvider(PushMessagesProvider, { useValue: messages });
    const accounts = new TestAccounts();
    const site = await accounts.signIn('https://school.example', { disabledFeatures: 'Forum' });
    const other = await accounts.signIn('https://college.example');

    const taken: string[] = [];
    const register = (name: string, handler: Partial<CorePushNotificationsClickHandler>) =>
      CorePushNotificationsDelegate.registerClickHandler({
        name,
        handles: () => true,
        handleClick: async () => taken.push(name),
        ...handler,
      });
    register('any', { priority: 0 });
    register('forum', { priority: 200, featureName: 'Forum' });
    register('none', { priority: 300, handles: async () => false });
    register('broken', { priority: 400, handles: () => Promise.reject(new Error()) });

    messages.taps.next({ site });
    await vi.waitFor(() => expect(taken).toEqual(['any']));
    messages.taps.next({ site: other });
    await vi.waitFor(() => expect(taken).toEqual(['any', 'forum']));

    const received: unknown[] = [];
    CorePushNotificationsDelegate.on('receive').subscribe((message) => received.push(message));
    messages.received.next({ site });
    expect(received).toEqual([{ site }]);
  });
});
