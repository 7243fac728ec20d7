import { existsSync } from 'node:fs';
import { relative, resolve } from 'node:path';
import { parseArgs } from 'node:util';

import { formatting, lint, textsAndIcons, types } from './checks.ts';
import { report, reportTotal } from './report.ts';
import { run } from './run-command.ts';
import { browserTests, builds, unitTests } from './test-runs.ts';

// `npm run check -- src/login`: all that can be told about some files or folders within a minute.
// With --fix, formatting and simple findings are mended first.
const { positionals, values } = parseArgs({
  allowPositionals: true,
  options: { fix: { type: 'boolean', default: false } },
});
// npm runs this in the project's folder, wherever the command was given.
const calledFrom = process.env.INIT_CWD ?? '.';
const paths = positionals
  .map((path) => relative(process.cwd(), resolve(calledFrom, path)))
  .filter(Boolean);
const missing = paths.filter((path) => !existsSync(path));
if (missing.length) {
  console.error(`There is no ${missing.join(', ')}`);
  process.exit(1);
}

if (values.fix) {
  const targets = paths.length ? paths : ['.'];
  await run('eslint', [
    '--fix',
    '--no-warn-ignored',
    '--no-error-on-unmatched-pattern',
    ...targets,
  ]);
  await run('prettier', ['--write', '--ignore-unknown', ...targets]);
}

await Promise.all([
  report('texts and icons', textsAndIcons, paths),
  report('formatting', formatting, paths),
  report('lint', lint, paths),
  report('types', types, paths),
  report('unit tests', unitTests, paths),
]);
if (paths.some((path) => path.startsWith('e2e')) && (await report('build', builds, paths))) {
  await report('browser tests', browserTests, paths);
}
reportTotal();
