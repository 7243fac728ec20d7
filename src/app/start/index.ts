import { EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { announceOrientation } from './announce-orientation';
import { watchFilesFolder } from './files';
import { addIcons } from './icons';
import { initializeServices } from './initialize-services';
import { forgetLastMenu } from './last-menu';
import { openDatabases } from './open-databases';
import { refreshSite } from './refresh-site';
import { consumeStoredRedirect } from './stored-redirect';
import { showSiteStyles } from './styles';

/**
 * What the first screen needs of the core: one file of this folder each. All of them start at once and run side by side,
 * so none may rely on another having ended. What can wait starts in `after-first-screen.ts`.
 */
const startFunctions: (() => void | Promise<void>)[] = [
  consumeStoredRedirect,
  openDatabases,
  addIcons,
  initializeServices,
  announceOrientation,
  forgetLastMenu,
  watchFilesFolder,
  refreshSite,
  showSiteStyles,
];

export function getInitializerProviders(): EnvironmentProviders[] {
  return startFunctions.map(provideAppInitializer);
}
