import { EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { announceOrientation } from './announce-orientation';
import { prepareFiles } from './files';
import { addIcons } from './icons';
import { initializeServices } from './initialize-services';
import { openDatabases } from './open-databases';
import { refreshSite } from './refresh-site';
import { consumeStoredRedirect } from './stored-redirect';

/**
 * What the core does before the first screen: one file of this folder each. All of them start at once and run side by
 * side, so none may rely on another having ended.
 */
const startFunctions: (() => void | Promise<void>)[] = [
  consumeStoredRedirect,
  openDatabases,
  addIcons,
  initializeServices,
  announceOrientation,
  prepareFiles,
  refreshSite,
];

export function getInitializerProviders(): EnvironmentProviders[] {
  return startFunctions.map(provideAppInitializer);
}
