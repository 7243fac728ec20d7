import { findChromium, installChromium } from './chromium.ts';
import { run } from './run-command.ts';

// `npm run bench` compares the app's speed with that of plain pages and plain web interfaces, in one table. What is too
// slow is no failure: machines differ, and other programs disturb.
console.log('Building, then measuring. This takes some minutes.');
const problem = findChromium() ? undefined : await installChromium();
const builds = await Promise.all([
  run('node', ['tools/build.ts']),
  run('ng', ['build', 'bare-page']),
]);
const failed = builds.find(({ ok }) => !ok);

if (problem || failed) {
  console.log(problem ?? failed?.output);
} else {
  const { output } = await run('playwright', [
    'test',
    '--config',
    'e2e/bench/playwright.config.ts',
  ]);
  console.log(output);
}
