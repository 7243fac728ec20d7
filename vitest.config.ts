import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // Busy machines are slow. Only tests that fail take this long.
    testTimeout: 20_000,
    // The same as for browser tests: what one test leaves running may still get in the way of the next.
    retry: process.env.CI ? 2 : 0,
    // What sound code logs about the failures that tests bring about would hide real ones.
    silent: 'passed-only',
  },
});
