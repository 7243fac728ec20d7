import { formatting, lint, textsAndIcons, types } from './checks.ts';
import { report, reportTotal } from './report.ts';
import { browserTests, builds, unitTests } from './test-runs.ts';

// `npm test` runs every check. The browser tests come last, on the built app, and have the machine to themselves.
await Promise.all([
  report('texts and icons', textsAndIcons, []),
  report('formatting', formatting, []),
  report('lint', lint, []),
  report('types', types, []),
  report('build', builds, []),
  report('unit tests', unitTests, []),
]);
await report('browser tests', browserTests, []);
reportTotal();
