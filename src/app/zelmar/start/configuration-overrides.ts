import { CoreConfig } from '@/services/config/config';
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';

/** Lets a site change the app's configuration from the moment the login screens know it until it is left. */
export function overrideConfiguration(): void {
  CoreEvents.on(CoreEvents.LOGIN_SITE_CHECKED, ({ config }) =>
    CoreConfig.patchEnvironment({
      ...overridesFor(config.httpswwwroot ?? config.wwwroot),
      ...config.tool_mobile_appconfig,
    }),
  );
  CoreEvents.on(CoreEvents.LOGIN, () => patchForCurrentSite());
  CoreEvents.on(CoreEvents.SITE_UPDATED, ({ siteId }) => {
    if (siteId === CoreSites.getCurrentSiteId()) {
      patchForCurrentSite({ reset: true });
    }
  });
  CoreEvents.on(CoreEvents.LOGIN_SITE_UNCHECKED, ({ loginSuccessful }) => {
    if (!loginSuccessful) {
      CoreConfig.resetEnvironment();
    }
  });
  CoreEvents.on(CoreEvents.LOGOUT, () => CoreConfig.resetEnvironment());
}

function patchForCurrentSite(options: { reset?: boolean } = {}): void {
  const site = CoreSites.getCurrentSite();
  if (!site) {
    return;
  }
  CoreConfig.patchEnvironment(
    {
      ...overridesFor(site.getURL()),
      ...CoreText.parseJSON<Partial<CoreAppConfig>>(site.getStoredConfig('tool_mobile_appconfig')),
    },
    options,
  );
}

/** What the app's own configuration says for a site, named by exactly this address. */
function overridesFor(siteUrl: string): Partial<CoreAppConfig> | undefined {
  return CoreConstants.CONFIG.siteOverrides?.[siteUrl];
}
