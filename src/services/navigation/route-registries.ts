import {
  InjectionToken,
  Injector,
  ModuleWithProviders,
  NgModule,
  Provider,
  Type,
} from '@angular/core';
import { Route, Routes } from '@angular/router';

import { CoreFeaturesProvider } from '@/services/features/features';

/**
 * Lists of routes to which any feature adds its own, for screens that it doesn't know: every tab of the main menu, the
 * home screen, courses, the site preferences. A feature calls `forChild` while the app starts; the screen collects the
 * list when its route module loads.
 */
export interface CoreScreenRoutes {
  /** Shown inside the screen. */
  children: Routes;
  /** Shown in its place. */
  siblings: Routes;
}

type RouteList = InjectionToken<Partial<CoreScreenRoutes>[]>;

const MAIN_MENU_TAB_ROUTES: RouteList = new InjectionToken('main-menu tab routes');
const MAIN_MENU_CHILD_ROUTES: RouteList = new InjectionToken('main-menu routes');
const HOME_ROUTES: RouteList = new InjectionToken('home routes');
const COURSE_INDEX_ROUTES: RouteList = new InjectionToken('course index routes');
const COURSE_CONTENTS_ROUTES: RouteList = new InjectionToken('course contents routes');
const SITE_PREFERENCES_ROUTES: RouteList = new InjectionToken('site preferences routes');

function add<Module>(
  ngModule: Type<Module>,
  list: RouteList,
  routes: Partial<CoreScreenRoutes>,
): ModuleWithProviders<Module> {
  return { ngModule, providers: [{ provide: list, multi: true, useValue: routes }] };
}

function collect(injector: Injector, list: RouteList): CoreScreenRoutes {
  const entries = injector.get(CoreFeaturesProvider).collect(list);

  return {
    children: entries.flatMap(({ children = [] }) => children),
    siblings: entries.flatMap(({ siblings = [] }) => siblings),
  };
}

/** Routes inside every tab of the main menu, so that a page opens in the tab where the user is. */
@NgModule()
export class CoreMainMenuTabRoutesModule {
  static forChild(routes: Routes): ModuleWithProviders<CoreMainMenuTabRoutesModule> {
    return add(CoreMainMenuTabRoutesModule, MAIN_MENU_TAB_ROUTES, { siblings: routes });
  }
}

/** The same for routes that aren't known before the features are there, and for features that announce them in data. */
const provideRoutes =
  (list: RouteList, place: keyof CoreScreenRoutes) =>
  (getRoutes: () => Routes): Provider => ({
    provide: list,
    multi: true,
    useFactory: () => ({ [place]: getRoutes() }),
  });
/** In every tab of the main menu. */
export const provideMainMenuTabRoutes = provideRoutes(MAIN_MENU_TAB_ROUTES, 'siblings');
/** As tabs of the main menu. */
export const provideMainMenuRoutes = provideRoutes(MAIN_MENU_CHILD_ROUTES, 'children');
/** As tabs of the home screen. */
export const provideHomeTabRoutes = provideRoutes(HOME_ROUTES, 'children');
/** Beside a course's contents. */
export const provideCourseContentsRoutes = provideRoutes(COURSE_CONTENTS_ROUTES, 'children');
/** As tabs of courses. */
export const provideCourseTabRoutes = provideRoutes(COURSE_INDEX_ROUTES, 'children');
/** On top of a course. */
export const providePagesOnCourses = provideRoutes(COURSE_INDEX_ROUTES, 'siblings');
/** In the preferences of an account. */
export const providePreferencesRoutes = provideRoutes(SITE_PREFERENCES_ROUTES, 'siblings');

/** All routes of a tab: its own main one at the empty path, then those that every tab has. */
export function composeTabRoutes(injector: Injector, mainRoute: Omit<Route, 'path'>): Routes {
  return [{ ...mainRoute, path: '' }, ...collect(injector, MAIN_MENU_TAB_ROUTES).siblings];
}

/** The tabs of the main menu (`children`), and pages that cover it (`siblings`). */
@NgModule()
export class CoreMainMenuChildRoutesModule {
  static forChild(
    routes: Partial<CoreScreenRoutes>,
  ): ModuleWithProviders<CoreMainMenuChildRoutesModule> {
    return add(CoreMainMenuChildRoutesModule, MAIN_MENU_CHILD_ROUTES, routes);
  }
}

export const collectMainMenuRoutes = (injector: Injector) =>
  collect(injector, MAIN_MENU_CHILD_ROUTES);

/** The tabs inside the home screen, and pages beside it. */
@NgModule()
export class CoreMainMenuHomeRoutesModule {
  static forChild(
    routes: Partial<CoreScreenRoutes>,
  ): ModuleWithProviders<CoreMainMenuHomeRoutesModule> {
    return add(CoreMainMenuHomeRoutesModule, HOME_ROUTES, routes);
  }
}

export const collectHomeRoutes = (injector: Injector) => collect(injector, HOME_ROUTES);

/** The tabs of a course, and pages beside it. */
@NgModule()
export class CoreCourseIndexRoutesModule {
  static forChild(
    routes: Partial<CoreScreenRoutes>,
  ): ModuleWithProviders<CoreCourseIndexRoutesModule> {
    return add(CoreCourseIndexRoutesModule, COURSE_INDEX_ROUTES, routes);
  }
}

export const collectCourseIndexRoutes = (injector: Injector) =>
  collect(injector, COURSE_INDEX_ROUTES);

/** Pages beside a course's contents, such as an item of its single activity, and pages in their place. */
@NgModule()
export class CoreCourseContentsRoutesModule {
  static forChild(
    routes: Partial<CoreScreenRoutes>,
  ): ModuleWithProviders<CoreCourseContentsRoutesModule> {
    return add(CoreCourseContentsRoutesModule, COURSE_CONTENTS_ROUTES, routes);
  }
}

export const collectCourseContentsRoutes = (injector: Injector) =>
  collect(injector, COURSE_CONTENTS_ROUTES);

/** The pages of the site preferences. */
@NgModule()
export class CoreSitePreferencesRoutesModule {
  static forChild(routes: Routes): ModuleWithProviders<CoreSitePreferencesRoutesModule> {
    return add(CoreSitePreferencesRoutesModule, SITE_PREFERENCES_ROUTES, { siblings: routes });
  }
}

export const collectSitePreferencesRoutes = (injector: Injector): Routes =>
  collect(injector, SITE_PREFERENCES_ROUTES).siblings;
