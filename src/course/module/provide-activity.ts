import {
  type EnvironmentProviders,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import type { Route } from '@angular/router';

import type { CoreActivityProvider } from '@/services/course/activity-provider';
import { CoreCourseActivityPrefetchHandlerBase } from '@/services/delegates/courses/activity-prefetch-handler-base';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import type { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import {
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulePrefetchHandler,
} from '@/services/delegates/courses/course-module-prefetch-delegate';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { lazyCronHandler } from '@/services/delegates/cron/lazy-cron-handler';
import type { CoreContentLinksHandler } from '@/services/delegates/links/link-handler';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { CoreContentLinksModuleListHandler } from '@/services/delegates/links/module-list-handler';
import { provideMainMenuTabRoutes } from '@/services/navigation/route-registries';
import { activityRoute } from './activity-route';
import { type ActivityPages, pageRoutes, provideItemRoutes } from './items/item-routes';

/** What a type of activity does otherwise than most. */
interface ActivityOptions {
  /** Downloads it. When absent, downloads keep what `storeContent` of its service reads; without that, there are none. */
  prefetchHandler?: CoreCourseModulePrefetchHandler;
  /** How links name the activity's own id, as in "q". They may always name the module by "id". */
  instanceIdParam?: string;
  /** Opens links to it, where that takes more. */
  indexLinkHandler?: CoreContentLinksHandler;
  /** Shows its screen. When absent, that is its main component alone. */
  route?: Route;
  /** Its other pages, such as an editor. They open on top of its screen. */
  pages?: ActivityPages;
  /**
   * The pages of its items, where its main component is a list of them (`CoreActivityListBase`). They open beside the list
   * where there is room, else on top of it.
   */
  items?: ActivityPages;
  /** The path at which the first of `items` opens by a link, without its list. When absent, it is the same. */
  itemLinkPath?: string;
}

/**
 * Makes a type of activity known to the app: how courses show it, its screen, its links, its downloads, and when unsent
 * work is sent.
 *
 *     @NgModule({
 *       providers: [provideActivity(AddonModChoiceModuleHandler)],
 *     })
 *     export class AddonModChoiceModule {}
 */
export function provideActivity(
  handler: CoreCourseModuleHandlerBase,
  {
    prefetchHandler,
    instanceIdParam,
    indexLinkHandler,
    route,
    pages = {},
    items,
    itemLinkPath,
  }: ActivityOptions = {},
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
      const { name, modName, provider } = handler;
      handler.isList = !!items;
      CoreCourseModuleDelegate.registerHandler(handler);
      CoreContentLinksDelegate.registerHandler(
        indexLinkHandler ?? new CoreContentLinksModuleIndexHandler(name, modName, instanceIdParam),
      );
      CoreContentLinksDelegate.registerHandler(
        new CoreContentLinksModuleListHandler(name, modName),
      );
      if (prefetchHandler || provider.storeContent) {
        CoreCourseModulePrefetchDelegate.registerHandler(
          prefetchHandler ?? new ActivityPrefetchHandler(provider as CoreActivityProvider, name),
        );
      }
      if (provider.getSyncService) {
        CoreCronDelegate.register(
          lazyCronHandler(`${name}SyncCronHandler`, () => provider.getSyncService!()),
        );
      }
    }),
  ]);
}

class ActivityPrefetchHandler extends CoreCourseActivityPrefetchHandlerBase {
  readonly modName: string;
  readonly component: string;

  constructor(
    protected override readonly provider: CoreActivityProvider,
    readonly name: string,
  ) {
    super();
    ({ modName: this.modName, component: this.component } = provider);
  }
}
