import { EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { showBranding } from './branding';
import { overrideConfiguration } from './configuration-overrides';
import { openKeyValueStore } from './key-value-store';
import { registerListeners } from './listeners';

/** What the additions of the app's maker do before the first screen: like the core's, one file of this folder each. */
const startFunctions: (() => void | Promise<void>)[] = [
  overrideConfiguration,
  openKeyValueStore,
  registerListeners,
  showBranding,
];

export function getInitializerProviders(): EnvironmentProviders[] {
  return startFunctions.map(provideAppInitializer);
}
