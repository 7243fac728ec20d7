import { findConfigProblems } from './config-problems.ts';
import { namedIcons } from './icons.ts';
import { run } from './run-command.ts';
import { collectTexts } from './texts.ts';
import { unusedTexts } from './unused-texts.ts';

export interface CheckResult {
  passed: number;
  failed: number;
  /** What is wrong, for people to read. */
  output: string;
}

/** One kind of check. Without paths it looks at the whole project. */
export type Check = (paths: string[]) => Promise<CheckResult>;

export const formatting: Check = async (paths) => {
  const { ok, output } = await run('prettier', [
    '--check',
    '--log-level=warn',
    '--ignore-unknown',
    ...(paths.length ? paths : ['.']),
  ]);

  return result(
    ok,
    output.replace(/^\[warn\] Code style.*/m, 'Mend it with "npm run check -- --fix"'),
  );
};

export const lint: Check = async (paths) => {
  const { ok, output } = await run('eslint', [
    '--max-warnings=0',
    '--no-warn-ignored',
    '--pass-on-no-patterns',
    '--no-error-on-unmatched-pattern',
    ...(paths.length ? paths : ['.']),
  ]);

  return result(ok, output);
};

export const types: Check = async (paths) => {
  const runs = await Promise.all([
    // Only Angular's own compiler looks into templates.
    run('ngc', ['-p', 'tsconfig.app.json', '--noEmit']),
    ...['worker', 'spec', 'node'].map((kind) =>
      run('tsc', [
        ...['-p', `tsconfig.${kind}.json`, '--noEmit', '--pretty', 'false'],
        // What hasn't changed since the last time isn't looked at again.
        ...['--incremental', '--tsBuildInfoFile', `.angular/types/${kind}.tsbuildinfo`],
      ]),
    ),
  ]);
  // Each error begins with its place, and may go on with an excerpt of the file after an empty line.
  const errors = runs
    .flatMap(({ ok, output }) => (ok ? [] : output.split(/\n(?=\S+\.\w+[:(]\d+|error )/)))
    .map((error) => error.split('\n\n')[0]);

  return problems([...new Set(errors)], paths);
};

/** Texts that are missing, double, unused or in the wrong folder, and icons without a picture. */
export const textsAndIcons: Check = async (paths) => {
  const { texts, problems: faults } = collectTexts();
  const unused = unusedTexts(Object.assign({}, ...Object.values(texts)));

  return problems(
    [
      ...findConfigProblems(),
      ...faults,
      ...unused.map((key) => `${key} is used nowhere`),
      ...namedIcons().problems,
    ],
    paths,
  );
};

/** Keeps what concerns the given paths; a change may also have broken something elsewhere, so that is counted. */
function problems(all: string[], paths: string[]): CheckResult {
  const near = all.filter((line) => !paths.length || paths.some((path) => line.includes(path)));
  const elsewhere = all.length - near.length;

  return {
    passed: near.length ? 0 : 1,
    failed: near.length ? 1 : 0,
    output: [...near, ...(elsewhere ? [`(${elsewhere} more in other folders)`] : [])].join('\n'),
  };
}

export function result(ok: boolean, output: string): CheckResult {
  return { passed: ok ? 1 : 0, failed: ok ? 0 : 1, output: ok ? '' : output };
}
