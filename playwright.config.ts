import { defineConfig } from '@playwright/test';

import { patience } from './e2e/support/slow-phone.ts';
import { findChromium } from './tools/chromium.ts';

export default defineConfig({
  testDir: 'e2e',
  testMatch: '**/*.spec.ts',
  outputDir: 'test-results',
  fullyParallel: true,
  forbidOnly: !!process.env.CI,
  // Each keeps a little more than one core busy.
  workers: '75%',
  // Busy machines are slow. Only tests that fail take this long.
  timeout: 60_000 * patience,
  expect: { timeout: 30_000 * patience },
  // A machine that stalls for a moment is no fault of the app. The report names tests that needed a second try.
  retries: process.env.CI ? 2 : 0,
  maxFailures: 20,
  reporter: [['list']],
  use: {
    viewport: { width: 390, height: 844 },
    locale: 'en',
    navigationTimeout: 30_000 * patience,
    // A click holds on to the element that it has found first, even where its page is left just then.
    actionTimeout: 30_000 * patience,
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: findChromium(),
      // A page lives for seconds here. Optimising its scripts and the database's code would cost more than all else it does.
      args: ['--js-flags=--no-opt --no-maglev --liftoff-only'],
    },
  },
});
