import type { Route } from '@angular/router';

export interface CoreSettingsSectionEntry {
  /** The key of its name. */
  name: string;
  path: string;
  icon: string;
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
];
