import type { Type } from '@angular/core';

import { ZelmarCustomURLSchemesProvider } from '@/login/custom-urls/zelmar-custom-url-schemes';
import { CorePlatformService } from '@/platform/platform';
import { CoreScreenService } from '@/platform/screen';
import { CoreConfigProvider } from '@/services/config/config';
import { CoreGroupsProvider } from '@/services/course/groups';
import { CoreDbProvider } from '@/services/db/db';
import { CoreCronDelegateService } from '@/services/delegates/cron/cron-delegate';
import { CorePluginFileDelegateService } from '@/services/delegates/plugin-file-delegate';
import { CoreGeolocationProvider } from '@/services/device/geolocation';
import { CoreIframeUtilsProvider } from '@/services/device/iframe-utils';
import { CoreLocalNotificationsProvider } from '@/services/device/local-notifications';
import { CoreQRScanService } from '@/services/device/qr-scan';
import { CoreDomUtilsProvider } from '@/services/dialogs/dom-utils';
import { CoreLoadingsService } from '@/services/dialogs/loadings';
import { CorePopoversService } from '@/services/dialogs/popovers';
import { CoreToastsService } from '@/services/dialogs/toasts';
import { CoreErrorHelperService } from '@/services/errors/error-helper';
import { CoreFileProvider } from '@/services/files/file';
import { CoreFileHelperProvider } from '@/services/files/file-helper';
import { CoreFileSessionProvider } from '@/services/files/file-session';
import { CoreFilepoolProvider } from '@/services/files/filepool';
import { CoreMimetypeUtilsProvider } from '@/services/files/mimetype-utils';
import { CoreLangProvider } from '@/services/lang/lang';
import { CoreAppProvider } from '@/services/navigation/app';
import { CoreNavigatorService } from '@/services/navigation/navigator';
import { CoreSitesProvider } from '@/services/sites/sites';
import { CoreWSProvider } from '@/services/sites/ws';
import { CoreStylesService } from '@/services/styles/styles';
import { CoreSyncProvider } from '@/services/sync/sync';
import { CoreTextUtilsProvider } from '@/services/text/text-utils';
import { CoreUrlUtilsProvider } from '@/services/text/url-utils';
import { CoreTimeUtilsProvider } from '@/services/time/time-utils';
import { CoreUpdateManagerProvider } from '@/services/updates/update-manager';
import { CoreUtilsProvider } from '@/services/util/utils';

/** The core's services for site plug-ins. Their names are written here, since the build shortens those of the classes. */
export async function getCoreServices(): Promise<Record<string, Type<unknown>>> {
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
