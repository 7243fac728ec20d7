import { defineConfig } from '@playwright/test';

import config from '../../playwright.config.ts';

/** Measurements: one at a time, and on request only. */
export default defineConfig(config, {
  testDir: '.',
  testMatch: '**/*.bench.ts',
  outputDir: '../../test-results',
  workers: 1,
  timeout: 120_000,
});
