/*
 * Checks which events change the app's configuration and which ones give it back. A fresh
 * configuration and a new call of overrideConfiguration precede each test; the tests then trigger
 * login and site events and read CoreConstants.CONFIG. The first test passes the site's public
 * configuration along with the event, while the second takes the stored configuration from a
 * mocked current site.
 */
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CoreEvents } from '@/services/events/events';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import { CoreSites } from '@/services/sites/sites';
import { overrideConfiguration } from './configuration-overrides';

const SITE = 'https://school.example';

/** Makes this the current site, with its own changes to the configuration. */
function useSite(id: string, changes?: Partial<CoreAppConfig>): void {
  vi.spyOn(CoreSites, 'getCurrentSiteId').mockReturnValue(id);
  vi.spyOn(CoreSites, 'getCurrentSite').mockReturnValue({
    getURL: () => SITE,
    // Without changes this gives undefined, so only the entry in siteOverrides is left to apply.
    getStoredConfig: () => changes && JSON.stringify(changes),
  } as never);
}

describe('The overrides of a site', () => {
  const check = (config: Partial<CoreSitePublicConfigRecord>) =>
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_CHECKED, {
      config: config as CoreSitePublicConfigRecord,
    });
  const leaveLogin = (loginSuccessful: boolean) =>
    CoreEvents.trigger(CoreEvents.LOGIN_SITE_UNCHECKED, { loginSuccessful });

  beforeEach(() => {
    CoreConstants.CONFIG = {
      appname: 'Tavrek',
      wsservice: 'app',
      siteOverrides: { [SITE]: { appname: 'School', wsservice: 'school' } },
    } as Partial<CoreAppConfig> as CoreAppConfig;
    overrideConfiguration();
  });

  it('hold from the login screens on, and end with a login that failed', () => {
    check({ httpswwwroot: SITE, tool_mobile_appconfig: { appname: 'From the site' } });
    // Both sources set appname and the site's own value wins, because it is spread last; wsservice
    // comes from siteOverrides alone.
    expect(CoreConstants.CONFIG).toMatchObject({ appname: 'From the site', wsservice: 'school' });

    leaveLogin(true);
    expect(CoreConstants.CONFIG.appname).toBe('From the site');
    leaveLogin(false);
    expect(CoreConstants.CONFIG).toMatchObject({ appname: 'Tavrek', wsservice: 'app' });

    // The slash at the end makes it another key than the one in siteOverrides, so nothing is
    // patched.
    check({ httpswwwroot: `${SITE}/` });
    expect(CoreConstants.CONFIG.appname).toBe('Tavrek');
  });

  it('follow the current site, and no other, until it is left', () => {
    useSite('a', { legalDisclaimer: 'Only for pupils' });
    CoreEvents.trigger(CoreEvents.LOGIN, {}, 'a');
    expect(CoreConstants.CONFIG).toMatchObject({
      appname: 'School',
      legalDisclaimer: 'Only for pupils',
    });

    useSite('a');
    // The stored disclaimer is already gone here, but the event names site b while a is current,
    // so the configuration stays as it was.
    CoreEvents.trigger(CoreEvents.SITE_UPDATED, {}, 'b');
    expect(CoreConstants.CONFIG.legalDisclaimer).toBe('Only for pupils');
    // This update patches with reset, which is why a value that the site no longer sends
    // disappears.
    CoreEvents.trigger(CoreEvents.SITE_UPDATED, {}, 'a');
    expect(CoreConstants.CONFIG.appname).toBe('School');
    expect(CoreConstants.CONFIG).not.toHaveProperty('legalDisclaimer');

    CoreEvents.trigger(CoreEvents.LOGOUT, {}, 'a');
    expect(CoreConstants.CONFIG.appname).toBe('Tavrek');
  });
});
