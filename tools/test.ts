import { formatting, lint, textsAndIcons, types } from './checks.ts';
import { report, reportTotal } from './report.ts';
import { browserTests, builds, unitTests } from './test-runs.ts';

// `npm test` runs every check. The browser tests come last, on the built app, and have the machine to themselves.
const [isBuilt] = await Promise.all([
  report('build', builds, []),
  report('texts and icons', textsAndIcons, []),
  report('formatting', formatting, []),
  report('lint', lint, []),
  report('types', types, []),
  report('unit tests', unitTests, []),
]);
if (isBuilt) {
  await report('browser tests', browserTests, []);
} else {
  console.log('- browser tests: not run, for want of a built app');
}
reportTotal();
