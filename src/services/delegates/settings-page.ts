import {
  type EnvironmentProviders,
  makeEnvironmentProviders,
  provideAppInitializer,
} from '@angular/core';
import type { Route } from '@angular/router';

import { providePreferencesRoutes } from '@/services/navigation/route-registries';
import { CoreSettingsDelegate, type CoreSettingsPageData } from './settings-delegate';
import { type CoreSiteNeeds, meetsNeeds } from './site-needs';

/** A page of the preferences of an account. `page` is its path below them, and `title` the key of a text. */
export interface CoreSettingsPage extends CoreSettingsPageData, CoreSiteNeeds {
  /** As in "AddonNotifications". Sites switch it off as "CoreSettingsDelegate_AddonNotifications". */
  name: string;
  component?: Route['loadComponent'];
  /** In place of it: a module with routes. */
  routes?: Route['loadChildren'];
}

/** Adds a page to the preferences of accounts. */
export function provideSettingsPage(settingsPage: CoreSettingsPage): EnvironmentProviders {
  const { name, priority, page, component, routes } = settingsPage;

  return makeEnvironmentProviders([
    providePreferencesRoutes(() => [
      routes ? { path: page, loadChildren: routes } : { path: page, loadComponent: component },
    ]),
    provideAppInitializer(() =>
      CoreSettingsDelegate.registerHandler({
        name,
        priority,
        isEnabled: () => meetsNeeds(settingsPage),
        getDisplayData: () => settingsPage,
      }),
    ),
  ]);
}
