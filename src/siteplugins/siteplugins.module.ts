import { NgModule, provideAppInitializer } from '@angular/core';
import type { Route, Routes } from '@angular/router';

import { backToCourse } from '@/services/course/back-to-course';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import {
  provideCourseTabRoutes,
  provideHomeTabRoutes,
  provideMainMenuTabRoutes,
  providePreferencesRoutes,
} from '@/services/navigation/route-registries';
import { CORE_SITE_PLUGINS_PAGE_NAME } from './constants';
import { CoreSitePluginsInit } from './init';

const page = (path: string, loadComponent: Route['loadComponent'], data = {}): Routes => [
  {
    path: `${CORE_SITE_PLUGINS_PAGE_NAME}/${path}`,
    loadComponent,
    data,
    // After a reload, the screens around the page would know nothing of it yet.
    resolve: { started: () => CoreSitePluginsState.whenStarted() },
    canDeactivate: [canLeaveGuard],
  },
];
const pluginPage = () => import('./pages/plugin-page').then((m) => m.CoreSitePluginsPluginPage);
const courseOptionPage = () =>
  import('./pages/course-option-page').then((m) => m.CoreSitePluginsCourseOptionPage);
const modulePage = () =>
  import('./activity/module-index-page').then((m) => m.CoreSitePluginsModuleIndexPage);
const contentRoutes = () => page('content/:component/:method/:hash', pluginPage);

/** The features that a site brings along. This and `init.ts` are all that people of other sites load of them. */
@NgModule({
  providers: [
    provideMainMenuTabRoutes(contentRoutes),
    provideMainMenuTabRoutes(() =>
      page('module/:courseId/:cmId', modulePage, { backTo: backToCourse }),
    ),
    providePreferencesRoutes(contentRoutes),
    provideHomeTabRoutes(() => page('homecontent/:component/:method', pluginPage, { isTab: true })),
    provideCourseTabRoutes(() =>
      page(':handlerUniqueName', courseOptionPage, { isCourseTab: true }),
    ),
    provideAppInitializer(() => CoreSitePluginsInit.init()),
  ],
})
export class CoreSitePluginsModule {}
