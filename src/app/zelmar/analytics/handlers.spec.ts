import { TestBed } from '@angular/core/testing';
import { of } from 'rxjs';

import { CoreNativePlugins } from '@/platform/native-plugins';
import { PushMessagesProvider } from '@/platform/push-messages';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CoreSites } from '@/services/sites/sites';
import { CoreWS } from '@/services/sites/ws';
import { countPushes } from './count-pushes';
import { ZelmarFirebaseAnalyticsHandlerService } from './push-analytics';
import { ZelmarMatomoAnalyticsHandlerService } from './tracker';

const view = {
  type: CoreAnalyticsEventType.VIEW_ITEM,
  ws: 'mod_forum_view_forum_discussion',
  name: 'Foam',
  data: { id: 5, forumid: 2, category: 'forum' },
  url: '/mod/forum/discuss.php?d=5',
} as const;

it('sends views to the web tracker, with a visitor whom nobody knows by it', async () => {
  const send = vi.spyOn(CoreWS, 'sendHTTPRequest').mockResolvedValue({ status: 200, body: '' });
  vi.spyOn(CoreSites, 'getCurrentSiteUserId').mockReturnValue(4);
  const matomoAnalytics = { url: 'https://count.example/', siteId: 7, staticParams: {} };
  CoreConstants.CONFIG = { matomoAnalytics } as unknown as CoreAppConfig;
  const tracker = new ZelmarMatomoAnalyticsHandlerService();

  matomoAnalytics.staticParams = { _id: 'x', idsite: '1', lang: 'id' };
  await tracker.logEvent(view);
  await tracker.logEvent({ ...view, url: undefined });
  await tracker.logEvent({
    type: CoreAnalyticsEventType.PUSH_NOTIFICATION,
    eventName: 'a',
    data: {},
  });

  expect(send).toHaveBeenCalledExactlyOnceWith(
    'https://count.example/matomo.php',
    expect.objectContaining({
      data: expect.objectContaining({
        _id: 'a87ff679a2f3e71d',
        idsite: 7,
        lang: 'id',
        url: '/mod/forum/discuss.php?d=5',
        action_name: 'Foam',
      }),
    }),
  );
});

it('takes from the tracker of the app what the settings of a site leave out', async () => {
  const send = vi.spyOn(CoreWS, 'sendHTTPRequest').mockResolvedValue({ status: 200, body: '' });
  const matomoAnalytics = { url: 'https://count.example', siteId: 7 };
  CoreConstants.CONFIG = { matomoAnalytics } as unknown as CoreAppConfig;
  const getStoredConfig = vi.fn<() => string>();
  vi.spyOn(CoreSites, 'getCurrentSite').mockReturnValue({ getStoredConfig } as never);
  const tracker = new ZelmarMatomoAnalyticsHandlerService();

  for (const [settings, isEnabled, url, idsite] of [
    ['{"enabled":true}', true, 'https://count.example', 7],
    [
      '{"enabled":true,"trackingUrl":"https://own.example","siteId":3}',
      true,
      'https://own.example',
      3,
    ],
    ['{"enabled":true,"trackingUrl":"","siteId":""}', true, 'https://count.example', 7],
    ['{"enabled":false}', false],
    ['{"ena', false],
  ] as const) {
    getStoredConfig.mockReturnValue(settings);
    expect([settings, await tracker.isEnabled()]).toEqual([settings, isEnabled]);
    if (isEnabled) {
      await tracker.logEvent(view);
      const data = expect.objectContaining({ idsite });
      expect(send).toHaveBeenLastCalledWith(`${url}/matomo.php`, expect.objectContaining({ data }));
    }
  }
});

it('names the ids of what is seen for the push service', async () => {
  const push = { logEvent: vi.fn(async () => {}), enableAnalytics: vi.fn(async () => {}) };
  vi.spyOn(CoreNativePlugins, 'plugin').mockReturnValue(push as never);

  await new ZelmarFirebaseAnalyticsHandlerService().logEvent({ ...view, siteId: 'ani' });

  expect(push.logEvent).toHaveBeenCalledExactlyOnceWith(
    'view_item',
    {
      tavrekforumid: 2,
      tavrekaction: 'mod_forum_view_forum_discussion',
      tavreksiteid: 'ani',
      tavrekurl: '/mod/forum/discuss.php?d=5',
      item_name: 'Foam',
      item_id: 5,
      item_category: 'forum',
    },
    false,
  );
});

it('counts pushes that arrive and those that are tapped, and tells only their kind', async () => {
  const kind = { name: 'posts', tavrekcomponent: 'mod_forum' };
  const pushes = of({ ...kind, site: 'ani', message: 'Foam again', userfromfullname: 'Made' });
  TestBed.overrideProvider(PushMessagesProvider, { useValue: { arriving: pushes, taps: pushes } });
  const logEvent = vi.fn(async () => {});
  vi.spyOn(CoreNativePlugins, 'plugin').mockReturnValue({ logEvent } as never);
  CoreConstants.CONFIG = { enableanalytics: true, firebaseAnalytics: true } as CoreAppConfig;
  CoreAnalytics.registerHandler(new ZelmarFirebaseAnalyticsHandlerService());

  countPushes();

  await vi.waitFor(() => expect(logEvent).toHaveBeenCalledTimes(2));
  expect(logEvent).toHaveBeenCalledWith('tavrek_notification_receive', kind, true);
  expect(logEvent).toHaveBeenCalledWith('tavrek_notification_open', kind, true);
});
