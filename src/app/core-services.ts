import type { Type } from '@angular/core';

import { CorePlatformService } from '@/platform/platform';
import { CoreScreenService } from '@/platform/screen';
import { CoreConfigProvider } from '@/services/config/config';
import { CoreDbProvider } from '@/services/db/db';
import { CoreCronDelegateService } from '@/services/delegates/cron/cron-delegate';
import { CorePluginFileDelegateService } from '@/services/delegates/plugin-file-delegate';
import { CoreIframeUtilsProvider } from '@/services/device/iframe-utils';
import { CoreLocalNotificationsProvider } from '@/services/device/local-notifications';
import { CoreQRScanService } from '@/services/device/qr-scan';
import { CoreDomUtilsProvider } from '@/services/dialogs/dom-utils';
import { CoreLoadingsService } from '@/services/dialogs/loadings';
import { CorePopoversService } from '@/services/dialogs/popovers';
import { CoreToastsService } from '@/services/dialogs/toasts';
import { CoreErrorHelperService } from '@/services/errors/error-helper';
import { CoreLangProvider } from '@/services/lang/lang';
import { CoreAppProvider } from '@/services/navigation/app';
import { CoreNavigatorService } from '@/services/navigation/navigator';
import { CoreSitesProvider } from '@/services/sites/sites';
import { CoreWSProvider } from '@/services/sites/ws';
import { CoreStylesService } from '@/services/styles/styles';
import { CoreTimeUtilsProvider } from '@/services/time/time-utils';
import { CoreUpdateManagerProvider } from '@/services/updates/update-manager';
import { CoreUtilsProvider } from '@/services/util/utils';

/** What scripts of site plug-ins ask for by these names, in this order. */
type CoreServiceName =
  | 'CoreAppProvider'
  | 'CoreConfigProvider'
  | 'CoreCronDelegateService'
  | 'CoreCustomURLSchemesProvider'
  | 'CoreDbProvider'
  | 'CoreDomUtilsProvider'
  | 'CoreErrorHelperService'
  | 'CoreFileHelperProvider'
  | 'CoreFilepoolProvider'
  | 'CoreFileProvider'
  | 'CoreFileSessionProvider'
  | 'CoreGeolocationProvider'
  | 'CoreGroupsProvider'
  | 'CoreIframeUtilsProvider'
  | 'CoreLangProvider'
  | 'CoreLoadingsService'
  | 'CoreLocalNotificationsProvider'
  | 'CoreMimetypeUtilsProvider'
  | 'CoreNavigatorService'
  | 'CorePluginFileDelegateService'
  | 'CorePopoversService'
  | 'CorePlatformService'
  | 'CoreQRScanService'
  | 'CoreScreenService'
  | 'CoreSitesProvider'
  | 'CoreSyncProvider'
  | 'CoreTextUtilsProvider'
  | 'CoreTimeUtilsProvider'
  | 'CoreToastsService'
  | 'CoreUpdateManagerProvider'
  | 'CoreUrlUtilsProvider'
  | 'CoreUtilsProvider'
  | 'CoreWSProvider';

/** The core's services for site plug-ins. Their names are written here, since the build shortens those of the classes. */
export async function getCoreServices(): Promise<Record<CoreServiceName, Type<unknown>>> {
  const [
    { CoreTextUtilsProvider },
    { CoreUrlUtilsProvider },
    { CoreFileProvider },
    { CoreFileHelperProvider },
    { CoreFilepoolProvider },
    { CoreFileSessionProvider },
    { CoreMimetypeUtilsProvider },
    { CoreGeolocationProvider },
    { CoreGroupsProvider },
    { CoreSyncProvider },
    { ZelmarCustomURLSchemesProvider },
  ] = await Promise.all([
    import('@/services/text/text-utils'),
    import('@/services/text/url-utils'),
    import('@/services/files/file'),
    import('@/services/files/file-helper'),
    import('@/services/files/filepool'),
    import('@/services/files/file-session'),
    import('@/services/files/mimetype-utils'),
    import('@/services/device/geolocation'),
    import('@/services/course/groups'),
    import('@/services/sync/sync'),
    import('@/login/custom-urls/zelmar-custom-url-schemes'),
  ]);

  return {
    CoreAppProvider,
    CoreConfigProvider,
    CoreCronDelegateService,
    CoreCustomURLSchemesProvider: ZelmarCustomURLSchemesProvider,
    CoreDbProvider,
    CoreDomUtilsProvider,
    CoreErrorHelperService,
    CoreFileHelperProvider,
    CoreFilepoolProvider,
    CoreFileProvider,
    CoreFileSessionProvider,
    CoreGeolocationProvider,
    CoreGroupsProvider,
    CoreIframeUtilsProvider,
    CoreLangProvider,
    CoreLoadingsService,
    CoreLocalNotificationsProvider,
    CoreMimetypeUtilsProvider,
    CoreNavigatorService,
    CorePluginFileDelegateService,
    CorePopoversService,
    CorePlatformService,
    CoreQRScanService,
    CoreScreenService,
    CoreSitesProvider,
    CoreSyncProvider,
    CoreTextUtilsProvider,
    CoreTimeUtilsProvider,
    CoreToastsService,
    CoreUpdateManagerProvider,
    CoreUrlUtilsProvider,
    CoreUtilsProvider,
    CoreWSProvider,
  };
}

/** What draws the look of a site, for site plug-ins too. */
export async function getStyleServices(): Promise<Record<string, Type<unknown>>> {
  return { CoreStylesService };
}
