import type { CoreSitePluginsDelegateName } from '../siteplugins.contract';
import type { CoreSitePluginsKind } from './kind';

/** The kinds of handlers that plug-ins can have, by their delegate. Each loads when a site has one. */
export const KINDS: {
  [Delegate in CoreSitePluginsDelegateName]: () => Promise<CoreSitePluginsKind<Delegate>>;
} = {
  CoreCourseModuleDelegate: () => import('../activity/activity').then((m) => m.activity),
  CoreCourseOptionsDelegate: () => import('./entries').then((m) => m.courseTab),
  CoreMainMenuDelegate: () => import('./entries').then((m) => m.menuEntry),
  CoreMainMenuHomeDelegate: () => import('./entries').then((m) => m.homeTab),
  CoreSettingsDelegate: () => import('./entries').then((m) => m.settingsEntry),
  CoreUserDelegate: () => import('./entries').then((m) => m.userEntry),
};
