import { CoreNativePlugins } from '@/platform/native-plugins';
import { CoreConfig } from '@/services/config/config';
import { CoreReferrer } from './referrer';

describe('CoreReferrer', () => {
  it.each([
    ['utm_source=x&siteurl=https://school.example/lms&lang=id', 'https://school.example/lms'],
    ['utm_source=x', undefined],
    [undefined, undefined],
  ])('finds the site in "%s", once', async (referrer, siteUrl) => {
    const getReferrer = vi.fn(async () => ({ referrer }));
    vi.spyOn(CoreNativePlugins, 'plugin').mockReturnValue({ getReferrer } as never);

    expect(await CoreReferrer.consumeInstallReferrerUrl()).toBe(siteUrl);
    expect(await CoreReferrer.consumeInstallReferrerUrl()).toBeUndefined();
    expect(getReferrer).toHaveBeenCalledOnce();
  });

  it('asks nothing where there is no store, and doesn’t ask again after a failure', async () => {
    expect(await CoreReferrer.consumeInstallReferrerUrl()).toBeUndefined();
    await expect(CoreConfig.get('install_referrer_consumed')).rejects.toThrow();

    const getReferrer = () => Promise.reject(new Error('No store'));
    vi.spyOn(CoreNativePlugins, 'plugin').mockReturnValue({ getReferrer } as never);
    expect(await CoreReferrer.consumeInstallReferrerUrl()).toBeUndefined();
    expect(await CoreConfig.get('install_referrer_consumed')).toBe(1);
  });
});
