import { CoreAppConfig, CoreBuildInfo, CoreConstants } from '@/services/constants';

/** Fetches what differs between the brandings and tests that one build serves. */
export async function loadConfiguration(): Promise<void> {
  const response = await fetch('assets/env.json');
  if (!response.ok) {
    throw new Error(`assets/env.json: ${response.status} ${response.statusText}`);
  }
  const { config, build }: { config: CoreAppConfig; build: CoreBuildInfo } = await response.json();

  CoreConstants.CONFIG = config;
  CoreConstants.BUILD = build;
  document.title = config.appname;
}
