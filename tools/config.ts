import { execFileSync } from 'node:child_process';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';

import type { CoreAppConfig, CoreBuildInfo } from '../src/services/constants.ts';

/** The configuration that this build of the app is made for. */
export const config: CoreAppConfig = JSON.parse(readFileSync('config/env.json', 'utf8'));

/** Writes the `env.json` that the app reads before it starts. `changes` replace values of the configuration. */
export function writeEnvironment(
  file: string,
  kind: 'production' | 'development',
  changes: Partial<CoreAppConfig> = {},
): void {
  const build: CoreBuildInfo = {
    version: config.versionname,
    isProduction: kind === 'production',
    isTesting: false,
    isDevelopment: kind === 'development',
    lastCommitHash: lastCommit(),
    compilationTime: Date.now(),
  };

  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify({ config: { ...config, ...changes }, build }, null, 2));
}

/** Empty where the sources aren't in a repository. */
function lastCommit(): string {
  try {
    return execFileSync('git', ['rev-parse', 'HEAD'], { encoding: 'utf8', stdio: 'pipe' }).trim();
  } catch {
    return '';
  }
}
