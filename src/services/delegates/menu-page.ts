import {
  type EnvironmentProviders,
  inject,
  Injector,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import type { Route } from '@angular/router';

import { type FeaturePages, pageRoutesBelow } from '@/services/navigation/feature-pages';
import {
  composeTabRoutes,
  provideMainMenuRoutes,
  provideMainMenuTabRoutes,
} from '@/services/navigation/route-registries';
import {
  CoreMainMenuDelegate,
  type CoreMainMenuDisplayData,
  type CoreMainMenuHandler,
} from './main-menu-delegate';
import { type CoreSiteNeeds, meetsNeeds } from './site-needs';

/** A page that people open from the main menu. `page` is its path, and `title` the key of a text. */
export interface CoreMenuPage extends CoreMainMenuDisplayData, CoreSiteNeeds {
  /** As in "AddonBlog". Sites switch it off as "CoreMainMenuDelegate_AddonBlog". */
  name: string;
  /** Higher ones come first. */
  priority: number;
  /** Its handler, where that does more or has a name that others know: a class on `CoreMenuPageHandler`. */
  handler?: new (menuPage: CoreMenuPage) => CoreMenuPageHandler;
  /** The page. */
  component?: Route['loadComponent'];
  /** Its further pages, by their paths below its own: `{ 'entry/:id': () => import(…).then(…) }`. */
  pages?: FeaturePages;
  /** In place of both: a module with routes, for features that need more. It ends with `composeTabRoutes`. */
  routes?: Route['loadChildren'];
}

/**
 * Puts a page into the main menu: as a tab, and for what doesn't fit there, behind "more".
 *
 *     provideMenuPage({
 *       name: 'AddonBlog',
 *       page: 'blog',
 *       icon: 'fas-newspaper',
 *       title: 'addon.blog.blog',
 *       priority: 500,
 *       needs: 'core_blog_get_entries',
 *       component: () => import('./blog-page').then((m) => m.AddonBlogPage),
 *     })
 */
export function provideMenuPage(menuPage: CoreMenuPage): EnvironmentProviders {
  return makeEnvironmentProviders([
    ...provideMenuPageRoutes(menuPage),
    provideAppInitializer(() =>
      CoreMainMenuDelegate.registerHandler(new (menuPage.handler ?? CoreMenuPageHandler)(menuPage)),
    ),
  ]);
}

/** Only the routes, for a handler of the main menu that does more, such as counting. */
export function provideMenuPageRoutes({
  page,
  component,
  pages = {},
  routes,
}: Pick<CoreMenuPage, 'page' | 'component' | 'pages' | 'routes'>) {
  const loadChildren = () => [
    ...pageRoutesBelow('', pages),
    ...composeTabRoutes(inject(Injector), {
      loadComponent: component,
      data: { mainMenuTabRoot: page },
    }),
  ];
  const getRoutes = () => [{ path: page, loadChildren: routes ?? loadChildren }];

  return [provideMainMenuRoutes(getRoutes), provideMainMenuTabRoutes(getRoutes)];
}

export class CoreMenuPageHandler implements CoreMainMenuHandler {
  readonly name: string;
  readonly priority: number;

  constructor(protected readonly menuPage: CoreMenuPage) {
    ({ name: this.name, priority: this.priority } = menuPage);
  }

  isEnabled(): Promise<boolean> {
    return meetsNeeds(this.menuPage);
  }

  getDisplayData(): CoreMainMenuDisplayData {
    return this.menuPage;
  }
}
