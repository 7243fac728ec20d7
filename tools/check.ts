import { existsSync } from 'node:fs';
import { relative, resolve } from 'node:path';
import { parseArgs } from 'node:util';

import { formatting, lint, textsAndIcons, types, unitTests } from './checks.ts';
import { run } from './run-command.ts';

// `npm run check -- src/login`: all that can be told about some files or folders within seconds.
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

const checks = {
  formatting,
  lint,
  types,
  'texts and icons': textsAndIcons,
  'unit tests': unitTests,
};
let failed = 0;
await Promise.all(
  Object.entries(checks).map(async ([name, check]) => {
    const result = await check(paths);
    failed += result.failed;
    console.log(`${result.failed ? '✗' : '✓'} ${name}`);
    if (result.output) {
      console.log(result.output.replace(/^/gm, '    '));
    }
  }),
);
process.exitCode = failed ? 1 : 0;
