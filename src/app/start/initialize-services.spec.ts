import { CoreConfig } from '@/services/config/config';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreLang } from '@/services/lang/lang';
import { CoreSites } from '@/services/sites/sites';
import { CoreUpdateManager } from '@/services/updates/update-manager';
import { TestAccounts } from '@/testing/accounts';
import { initializeServices } from './initialize-services';

describe('The start', () => {
  afterEach(() => void vi.unstubAllGlobals());

  it.each([false, true])('opens the last site if an update allows it: %s', async (isAllowed) => {
    const siteId = await new TestAccounts().signIn('https://school.example');
    await CoreSites.logout();
    await CoreConfig.set('current_site_id', siteId);
    vi.spyOn(CoreLang, 'initialize').mockResolvedValue();
    vi.spyOn(CoreCronDelegate, 'initialize').mockReturnValue();
    CoreUpdateManager.registerHandler({ isSiteAllowed: async () => isAllowed });
    await initializeServices();

    expect(CoreSites.isLoggedIn()).toBe(isAllowed);
  });
});
