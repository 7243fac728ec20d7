import { CoreAnalytics } from '@/services/analytics/analytics';
import { CoreConfig } from '@/services/config/config';
import { CoreDb } from '@/services/db/db';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreSettingsDelegate } from '@/services/delegates/settings-delegate';
import { CoreEvents } from '@/services/events/events';
import { CoreFile } from '@/services/files/file';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSecureStorage } from '@/services/secure/secure-storage';
import { CoreSitesFactory } from '@/services/sites/sites-factory';
import { CoreSites } from '@/services/sites/sites';
import { CoreWS } from '@/services/sites/ws';
import { CoreUtils } from '@/services/util/utils';

/** The services that browser tests may call, as `tavrekServices.CoreSites`. Only a build for tests offers them. */
const services = {
  CoreAnalytics,
  CoreConfig,
  CoreCronDelegate,
  CoreDb,
  CoreEvents,
  CoreFile,
  CoreFilepool,
  CoreNavigator,
  CoreSecureStorage,
  CoreSettingsDelegate,
  CoreSites,
  CoreSitesFactory,
  CoreUtils,
  CoreWS,
};

export function offerServicesToTests(): void {
  Object.assign(window, { tavrekServices: services });
}
