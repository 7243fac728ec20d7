import { defineConfig } from 'vitest/config';

export default defineConfig({
  test: {
    // Busy machines are slow. Only tests that fail take this long.
    testTimeout: 20_000,
    // What sound code logs about the failures that tests bring about would hide real ones.
    silent: 'passed-only',
  },
});
