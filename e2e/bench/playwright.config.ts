import { defineConfig } from '@playwright/test';

import config from '../../playwright.config.ts';
import { findChromium } from '../../tools/chromium.ts';

/** Measurements: one at a time, and on request only. */
export default defineConfig(config, {
  testDir: '.',
  testMatch: '**/*.bench.ts',
  outputDir: '../../test-results',
  reporter: './table.ts',
  workers: 1,
  retries: 0,
  timeout: 300_000,
  // The browser as people have it, with all its compilers.
  use: { launchOptions: { executablePath: findChromium() } },
});
