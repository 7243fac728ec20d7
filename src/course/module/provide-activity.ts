import {
  type EnvironmentProviders,
  makeEnvironmentProviders,
  provideAppInitializer,
  type Provider,
} from '@angular/core';

import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { lazyCronHandler } from '@/services/delegates/cron/lazy-cron-handler';
import { provideLink } from '@/services/delegates/link';
import type { CoreContentLinksHandler } from '@/services/delegates/links/link-handler';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreContentLinksModuleGradeHandler } from '@/services/delegates/links/module-grade-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { CoreContentLinksModuleListHandler } from '@/services/delegates/links/module-list-handler';
import { provideNotificationTap } from '@/services/delegates/notification-tap';
import { pageRoutesBelow } from '@/services/navigation/feature-pages';
import { provideMainMenuTabRoutes } from '@/services/navigation/route-registries';
import { countSegments, withWayUp } from '@/services/navigation/way-back';
import { CoreActivityHandler, type CoreActivityKind } from './activity-kind';
import { activityRoute } from './activity-route';
import { provideItemRoutes } from './items/item-routes';
import { lazyDownloads } from './lazy-downloads';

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
export function provideActivity(kind: CoreActivityKind): EnvironmentProviders {
  const handler = new (kind.handler ?? CoreActivityHandler)(kind);
  const {
    component = `mod_${kind.modName}`,
    service,
    downloads,
    sync,
    links = [],
    taps = [],
  } = kind;
  const feature = `CoreCourseModuleDelegate_${handler.name}`;

  return makeEnvironmentProviders([
    ...(kind.main ? provideScreens(kind, handler) : []),
    provideAppInitializer(() => {
      CoreCourseModuleDelegate.registerHandler(handler);
      linkHandlers(kind, handler).forEach((links) =>
        CoreContentLinksDelegate.registerHandler(links),
      );
      if (service || downloads) {
        CoreCourseModulePrefetchDelegate.registerHandler(lazyDownloads(kind, handler));
      }
      if (sync) {
        CoreCronDelegate.register(lazyCronHandler(`${handler.name}SyncCronHandler`, sync));
      }
    }),
    ...links.map((link) => provideLink({ feature, ...link })),
    ...taps.map((tap) => provideNotificationTap({ feature, component, ...tap })),
  ]);
}

function provideScreens(
  { pages = {}, routes, items, itemLinkPath }: CoreActivityKind,
  handler: CoreActivityHandler,
): Provider[] {
  const screen = activityRoute(handler.pageName, handler);

  return [
    provideMainMenuTabRoutes(() => [
      ...pageRoutesBelow(screen.path, pages),
      ...(routes?.(screen.path) ?? []).map((route) =>
        withWayUp(route, countSegments(route.path!) - countSegments(screen.path)),
      ),
    ]),
    items
      ? provideItemRoutes(
          handler.pageName,
          { ...screen, data: { ...screen.data, isList: true } },
          items,
          itemLinkPath,
        )
      : provideMainMenuTabRoutes(() => [screen]),
  ];
}

function linkHandlers(
  { main, instanceIdParam, indexLinkName, indexLinkHandler, hasGradeLinks }: CoreActivityKind,
  { name, modName }: CoreActivityHandler,
): CoreContentLinksHandler[] {
  return [
    indexLinkHandler ??
      new CoreContentLinksModuleIndexHandler(name, modName, instanceIdParam, indexLinkName),
    ...(main ? [new CoreContentLinksModuleListHandler(name, modName)] : []),
    ...(hasGradeLinks ? [new CoreContentLinksModuleGradeHandler(name, modName)] : []),
  ];
}
