/*
 * Holds two tables of pages for the settings: the parts that the list shows, and further pages
 * outside it. An entry of the list has a path to go to, and its route has the pattern that must
 * match this path, so the two are changed together. Each page's code is imported when its route is
 * opened.
 */
import type { Route } from '@angular/router';

import { CoreConstants } from '@/services/constants';

export interface CoreSettingsSectionEntry {
  /** The key of its name. */
  name: string;
  /**
   * A complete address, not a pattern: "sharedfiles/list/root" matches the route
   * "sharedfiles/list/:hash" with "root" as the hash.
   */
  path: string;
  icon: string;
  /**
   * The shared files page reads `manage` from its route parameters and takes false when it is
   * missing, so the entry has to send it.
   */
  params?: Record<string, unknown>;
}

/** The parts of the app's settings, in the order of the list, each with its page. */
export const settingsSections: (CoreSettingsSectionEntry & { route: Route })[] = [
  {
    name: 'core.settings.general',
    path: 'general',
    icon: 'fas-wrench',
    route: {
      path: 'general',
      loadComponent: () => import('./general/general-page').then((m) => m.CoreSettingsGeneralPage),
    },
  },
  {
    name: 'core.settings.spaceusage',
    path: 'spaceusage',
    icon: 'fas-list-check',
    route: {
      path: 'spaceusage',
      loadComponent: () =>
        import('./space-usage/space-usage-page').then((m) => m.CoreSettingsSpaceUsagePage),
    },
  },
  {
    name: 'core.settings.synchronization',
    path: 'sync',
    icon: CoreConstants.ICON_SYNC,
    route: {
      path: 'sync',
      loadComponent: () =>
        import('./sync/sync-page').then((m) => m.CoreSettingsSynchronizationPage),
    },
  },
  {
    name: 'core.sharedfiles.sharedfiles',
    path: 'sharedfiles/list/root',
    icon: 'fas-folder',
    params: { manage: true },
    route: {
      path: 'sharedfiles/list/:hash',
      loadComponent: () =>
        import('./shared-files/list-page').then((m) => m.CoreSharedFilesListPage),
    },
  },
  {
    name: 'core.settings.about',
    path: 'about',
    icon: 'fas-id-card',
    route: {
      path: 'about',
      loadComponent: () => import('./about/about-page').then((m) => m.CoreSettingsAboutPage),
    },
  },
];

/** Further pages. They take the whole screen, also where the list stands beside its parts. */
export const fullPages: Route[] = [
  {
    path: 'sharedfiles/choosesite',
    loadComponent: () =>
      import('./shared-files/site-choice-page').then((m) => m.CoreSharedFilesSiteChoicePage),
  },
  {
    path: 'about/licenses',
    data: { backTo: '..' },
    // These paths are written in full because the routes are siblings: none is a child of "about",
    // so none is shown inside another's page.
    loadComponent: () => import('./about/licenses-page').then((m) => m.CoreSettingsLicensesPage),
  },
  {
    path: 'about/deviceinfo',
    data: { backTo: '..' },
    loadComponent: () =>
      import('./device-info/device-info-page').then((m) => m.CoreSettingsDeviceInfoPage),
  },
  {
    path: 'about/deviceinfo/dev',
    data: { backTo: '..' },
    loadComponent: () => import('./developer/dev-page').then((m) => m.CoreSettingsDevPage),
  },
  {
    path: 'about/deviceinfo/dev/error-log',
    data: { backTo: '..' },
    loadComponent: () =>
      import('./developer/error-log-page').then((m) => m.CoreSettingsErrorLogPage),
  },
];
