import {
  type EnvironmentProviders,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';

import type { CoreActivityProvider } from '@/services/course/activity-provider';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import type { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import {
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulePrefetchHandler,
} from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { lazyCronHandler } from '@/services/delegates/cron/lazy-cron-handler';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { CoreContentLinksModuleListHandler } from '@/services/delegates/links/module-list-handler';
import { pageRoutes } from '@/services/navigation/feature-pages';
import { provideMainMenuTabRoutes } from '@/services/navigation/route-registries';
import { ActivityDownloads } from './activity-downloads';
import { CoreActivityHandler, type CoreActivityKind } from './activity-kind';
import { activityRoute } from './activity-route';
import { provideItemRoutes } from './items/item-routes';
import { lazyDownloads } from './lazy-downloads';

/** @deprecated Announce the activity in data. */
interface ActivityOptions extends Omit<
  CoreActivityKind,
  'modName' | 'name' | 'main' | 'features' | 'needs' | 'handler' | 'service' | 'downloads' | 'sync'
> {
  prefetchHandler?: CoreCourseModulePrefetchHandler;
}

/**
 * Makes a type of activity known to the app: how courses show it, its screen, its links, its downloads, and when unsent
 * work is sent.
 *
 *     @NgModule({
 *       providers: [
 *         provideActivity({
 *           modName: 'choice',
 *           main: () => import('./choice-index').then((m) => m.AddonModChoiceIndexComponent),
 *           service: () => import('./choice-service').then((m) => m.AddonModChoice),
 *           sync: () => import('./choice-sync').then((m) => m.AddonModChoiceSync),
 *         }),
 *       ],
 *     })
 *     export class AddonModChoiceModule {}
 */
export function provideActivity(kind: CoreActivityKind): EnvironmentProviders;
/** @deprecated Announce the activity in data. */
export function provideActivity(
  handler: CoreCourseModuleHandlerBase,
  options?: ActivityOptions,
): EnvironmentProviders;
export function provideActivity(
  kindOrHandler: CoreActivityKind | CoreCourseModuleHandlerBase,
  options: ActivityOptions = {},
): EnvironmentProviders {
  if (!isKind(kindOrHandler)) {
    return provide(kindOrHandler, options, () => registerOld(kindOrHandler, options));
  }
  const handler = new (kindOrHandler.handler ?? CoreActivityHandler)(kindOrHandler);

  return provide(handler, kindOrHandler, () => {
    const { service, downloads, sync } = kindOrHandler;
    if (service || downloads) {
      CoreCourseModulePrefetchDelegate.registerHandler(lazyDownloads(kindOrHandler, handler));
    }
    if (sync) {
      CoreCronDelegate.register(lazyCronHandler(`${handler.name}SyncCronHandler`, sync));
    }
  });
}

function provide(
  handler: CoreCourseModuleHandlerBase,
  { instanceIdParam, indexLinkHandler, route, pages = {}, items, itemLinkPath }: ActivityOptions,
  register: () => void,
): EnvironmentProviders {
  return makeEnvironmentProviders([
    provideMainMenuTabRoutes(() => pageRoutes(pages, `${handler.pageName}/:courseId/:cmId`)),
    items
      ? provideItemRoutes(
          () => handler.pageName,
          () => ({ ...activityRoute(handler.pageName, handler), data: { isList: true } }),
          items,
          itemLinkPath,
        )
      : provideMainMenuTabRoutes(() => [route ?? activityRoute(handler.pageName, handler)]),
    provideAppInitializer(() => {
      const { name, modName } = handler;
      CoreCourseModuleDelegate.registerHandler(handler);
      CoreContentLinksDelegate.registerHandler(
        indexLinkHandler ?? new CoreContentLinksModuleIndexHandler(name, modName, instanceIdParam),
      );
      CoreContentLinksDelegate.registerHandler(
        new CoreContentLinksModuleListHandler(name, modName),
      );
      register();
    }),
  ]);
}

function registerOld(
  handler: CoreCourseModuleHandlerBase,
  { prefetchHandler, items }: ActivityOptions,
): void {
  const { name, provider } = handler;
  handler.isList = !!items;
  if (prefetchHandler || provider.storeContent) {
    CoreCourseModulePrefetchDelegate.registerHandler(
      prefetchHandler ?? new ActivityDownloads(name, provider as CoreActivityProvider),
    );
  }
  if (provider.getSyncService) {
    CoreCronDelegate.register(
      lazyCronHandler(`${name}SyncCronHandler`, () => provider.getSyncService!()),
    );
  }
}

/** Accessors of handlers answer nothing before the app has started. */
function isKind(
  kindOrHandler: CoreActivityKind | CoreCourseModuleHandlerBase,
): kindOrHandler is CoreActivityKind {
  try {
    return !('supportedFeatures' in kindOrHandler);
  } catch {
    return false;
  }
}
