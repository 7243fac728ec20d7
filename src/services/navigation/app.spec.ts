import { CorePlatform } from '@/platform/platform';
import { CoreApp } from './app';

describe('CoreApp', () => {
  afterEach(() => vi.useRealTimers());

  it('follows a stored redirect once, at the next start', async () => {
    const redirect = { redirectPath: '/login/sites', redirectOptions: { params: { add: true } } };
    await CoreApp.storeRedirect('NoSite', redirect);
    expect(CoreApp.consumeMemoryRedirect()).toBeUndefined();

    await CoreApp.consumeStorageRedirect();
    expect(CoreApp.consumeMemoryRedirect()).toEqual({ siteId: 'NoSite', ...redirect });
    expect(CoreApp.consumeMemoryRedirect()).toBeUndefined();
    await CoreApp.consumeStorageRedirect();
    expect(CoreApp.consumeMemoryRedirect()).toBeUndefined();
  });

  it('waits for the foreground, but not for ever', async () => {
    vi.useFakeTimers();
    const resolved = vi.fn();
    void CoreApp.waitForResume(500).then(resolved);
    await vi.advanceTimersByTimeAsync(499);
    expect(resolved).not.toHaveBeenCalled();
    await vi.advanceTimersByTimeAsync(1);
    expect(resolved).toHaveBeenCalledTimes(1);

    void CoreApp.waitForResume(500).then(resolved);
    document.dispatchEvent(new Event('visibilitychange'));
    await vi.advanceTimersByTimeAsync(0);
    expect(resolved).toHaveBeenCalledTimes(2);
  });

  it('forgets a sign-in in the browser that never finished', () => {
    vi.useFakeTimers();
    CoreApp.startSSOAuthentication();
    expect(CoreApp.isSSOAuthenticationOngoing()).toBe(true);
    CoreApp.finishSSOAuthentication();
    expect(CoreApp.isSSOAuthenticationOngoing()).toBe(false);
    CoreApp.startSSOAuthentication();
    vi.advanceTimersByTime(60_000);
    expect(CoreApp.isSSOAuthenticationOngoing()).toBe(false);
  });

  it.each([
    ['isAndroid', 'https://play.google.com/store/apps/details?id=org.app'],
    ['isIOS', 'https://apps.apple.com/app/id12'],
    ['isMobile', 'https://site/mobile'],
    [undefined, 'https://site/all'],
  ] as const)('finds the store of the platform (%s)', (test, expected) => {
    const platform = {
      isAndroid: () => test === 'isAndroid',
      isIOS: () => test === 'isIOS',
      isMobile: () => !!test,
    };
    vi.spyOn(CorePlatform, 'isAndroid').mockImplementation(platform.isAndroid);
    vi.spyOn(CorePlatform, 'isIOS').mockImplementation(platform.isIOS);
    vi.spyOn(CorePlatform, 'isMobile').mockImplementation(platform.isMobile);
    const stores = {
      android: 'org.app',
      ios: 'id12',
      mobile: 'https://site/mobile',
      default: 'https://site/all',
    };

    expect(CoreApp.getAppStoreUrl(stores)).toBe(expected);
    expect(CoreApp.getAppStoreUrl({})).toBeUndefined();
  });
});
