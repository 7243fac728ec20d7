import type { Type } from '@angular/core';

import { getModWorkshopServices } from '@/activities/workshop/for-plugins';
import { getCalendarServices } from '@/calendar/for-plugins';
import { getCourseExportedObjects, getCourseServices } from '@/course/for-plugins';
import { getLoginServices } from '@/login/for-plugins';
import { getMainMenuServices } from '@/mainmenu/for-plugins';
import { getSiteHomeServices } from '@/mainmenu/site-home/for-plugins';
import { getNotificationsServices } from '@/messaging/notifications/for-plugins';
import { makeSingleton } from '@/platform/singleton';
import { getQuestionServices } from '@/questions/for-plugins';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { getSettingsServices } from '@/settings/for-plugins';
import { getPrivateFilesServices } from '@/settings/private-files/for-plugins';
import {
  getContentLinksExportedObjects,
  getContentLinksServices,
} from '@/ui/choose-site/for-plugins';
import { getCoreServices, getStyleServices } from './core-services';
import { getSitePluginsExportedObjects } from './exported-objects';
import { servicesOfAccount } from './own-account';

// Folders list what they offer in their `for-plugins.ts`. A test of the tools finds each list that is missing here.
const SERVICES = [
  getCoreServices,
  getStyleServices,
  getCalendarServices,
  getContentLinksServices,
  getCourseServices,
  getLoginServices,
  getMainMenuServices,
  getModWorkshopServices,
  getNotificationsServices,
  getPrivateFilesServices,
  getQuestionServices,
  getSettingsServices,
  getSiteHomeServices,
];
const OBJECTS = [
  getContentLinksExportedObjects,
  getCourseExportedObjects,
  getSitePluginsExportedObjects,
];

/**
 * What scripts of an account's plug-ins find in `this`: the app's services by the names of their classes, and classes to build
 * on.
 */
export async function getScriptObjects(siteId: string): Promise<Record<string, unknown>> {
  const services = await entriesOf<Type<object>>(SERVICES);

  return {
    ...Object.fromEntries(services.map(([name, service]) => [name, withConstants(service)])),
    ...Object.fromEntries(await entriesOf(OBJECTS)),
    ...servicesOfAccount(await CoreSites.getSite(siteId)),
    CoreEvents,
    TranslateService: Translate,
  };
}

/** The one service of a class, with the constants of the class. It isn't made before a script uses it. */
function withConstants(serviceClass: Type<object>): object {
  return new Proxy(makeSingleton(serviceClass), {
    get: (service, name) => Reflect.get(name in service ? service : serviceClass, name),
  });
}

async function entriesOf<Value>(lists: (() => Promise<Record<string, unknown>>)[]) {
  const records = await Promise.all(lists.map((list) => list()));

  return records.flatMap((record) => Object.entries(record) as [string, Value][]);
}
