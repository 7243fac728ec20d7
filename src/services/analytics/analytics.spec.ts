import { CoreConfig } from '@/services/config/config';
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CoreAnalytics, CoreAnalyticsEventType, type CoreAnalyticsHandler } from './analytics';

describe('CoreAnalytics', () => {
  const makeHandler = (name: string, changes: Partial<CoreAnalyticsHandler> = {}) => ({
    name,
    isEnabled: async () => true,
    logEvent: vi.fn(async () => {}),
    ...changes,
  });
  const link = (url: string) => ({ type: CoreAnalyticsEventType.OPEN_LINK, link: url }) as const;

  beforeEach(() => {
    CoreConstants.CONFIG = { enableanalytics: true } as CoreAppConfig;
  });

  it('hands events to the enabled handlers without secrets, whatever others do', async () => {
    const counting = makeHandler('counting');
    const idle = makeHandler('idle', { isEnabled: async () => false });
    const broken = makeHandler('broken', { isEnabled: () => Promise.reject(new Error()) });
    const failing = makeHandler('failing', { logEvent: () => Promise.reject(new Error()) });
    expect(await CoreAnalytics.isAnalyticsAvailable()).toBe(false);
    [failing, broken, idle, counting].forEach((handler) => CoreAnalytics.registerHandler(handler));

    await CoreAnalytics.logEvent(link('https://school.example/?token=abc&id=3'));

    expect(counting.logEvent).toHaveBeenCalledExactlyOnceWith(
      link('https://school.example/?token=[hidden]&id=3'),
    );
    expect(idle.logEvent).not.toHaveBeenCalled();
    expect(broken.logEvent).not.toHaveBeenCalled();
    expect(await CoreAnalytics.isAnalyticsAvailable()).toBe(true);
  });

  it('tells nobody anything once the user or the institution has said no', async () => {
    const handler = makeHandler('counting');
    CoreAnalytics.registerHandler(handler);

    await CoreConfig.set(CoreConstants.SETTINGS_ANALYTICS_ENABLED, 0);
    await CoreAnalytics.logEvent(link('a'));
    await CoreConfig.set(CoreConstants.SETTINGS_ANALYTICS_ENABLED, 1);
    CoreConstants.CONFIG.enableanalytics = false;
    await CoreAnalytics.logEvent(link('b'));

    expect(handler.logEvent).not.toHaveBeenCalled();
    expect(await CoreAnalytics.isAnalyticsAvailable()).toBe(false);
  });

  it('sets the switches that handlers have outside the app, and says when one fails', async () => {
    const enableAnalytics = vi.fn(async () => {});
    CoreAnalytics.registerHandler(
      makeHandler('outside', { appLevelEnabled: true, enableAnalytics }),
    );
    CoreAnalytics.registerHandler(makeHandler('inside'));
    await CoreAnalytics.enableAnalytics(false);
    expect(enableAnalytics).toHaveBeenCalledExactlyOnceWith(false);

    enableAnalytics.mockRejectedValue(new Error('no answer'));
    await expect(CoreAnalytics.enableAnalytics(true)).rejects.toThrow('no answer');
  });
});
