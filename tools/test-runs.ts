import { existsSync, globSync, statSync } from 'node:fs';

import { result, type Check, type CheckResult } from './checks.ts';
import { findChromium, installChromium } from './chromium.ts';
import { run, type CommandResult } from './run-command.ts';

/** Tests of the app run in a simulated page, those of the demo site and the tools in Node itself. */
export const unitTests: Check = async (paths) => {
  const specs = specsOf(paths);
  const app = specs.filter((file) => file.startsWith('src/'));
  const others = specs.filter((file) => /^(demo-site|tools)\//.test(file));

  return sum(
    await Promise.all([
      app.length &&
        run('ng', [
          'test',
          '--reporters=dot',
          ...(paths.length ? app.map((file) => `--include=${file}`) : []),
        ]).then((done) => count(done, /Tests .*?(\d+) passed/, /Tests .*?(\d+) failed/)),
      others.length &&
        run('node', ['--test', '--test-timeout=60000', '--test-force-exit', ...others]).then(
          (done) => count(done, /^\W*pass (\d+)/m, /^\W*fail (\d+)/m),
        ),
    ]),
  );
};

/** The app as people get it, with its size limit, and the small apps that some browser tests use. */
export const builds: Check = async () => {
  const apps = globSync('e2e/*-app').map((folder) => folder.slice('e2e/'.length));

  return sum(
    await Promise.all([
      run('node', ['tools/build.ts']).then(({ ok, output }) => result(ok, output)),
      ...apps.map((app) => run('ng', ['build', app]).then(({ ok, output }) => result(ok, output))),
    ]),
  );
};

/** Tests of the built app in a real browser, with the demo site. */
export const browserTests: Check = async (paths) => {
  const specs = specsOf(paths).filter((file) => file.startsWith('e2e/'));
  if (!specs.length) {
    return sum([]);
  }

  const problem = findChromium() ? undefined : await installChromium();
  if (problem) {
    return result(false, problem);
  }

  const done = await run('playwright', ['test', '--reporter=dot', ...(paths.length ? specs : [])]);

  return sum([count(done, /^\s*(\d+) passed/m, /^\s*(\d+) failed/m), secondTries(done.output)]);
};

/** The browser tests that have passed only when they were tried again. The runner lists them at its end. */
function secondTries(output: string): CheckResult {
  const [, number = 0, names] = output.match(/^ *(\d+) flaky\n((?: {4}.*\n?)+)/m) ?? [];

  return {
    passed: Number(number),
    failed: 0,
    output: names ? `These needed a second try:\n${names.replace(/[ ─]+$/gm, '').trimEnd()}` : '',
  };
}

/** The tests in the given folders, and those beside the given files. Without paths: all. */
function specsOf(paths: string[]): string[] {
  if (!paths.length) {
    return globSync('{src,demo-site,tools,e2e}/**/*.spec.ts');
  }

  return paths.flatMap((path) =>
    statSync(path).isDirectory()
      ? globSync(`${path}/**/*.spec.ts`)
      : [path.replace(/(\.spec)?\.\w+$/, '.spec.ts')].filter(existsSync),
  );
}

/** Reads from a test runner's last lines how many tests have passed and failed. */
function count({ ok, output }: CommandResult, passed: RegExp, failed: RegExp): CheckResult {
  const number = (pattern: RegExp) => Number(output.match(pattern)?.[1] ?? 0);

  return {
    passed: number(passed),
    failed: number(failed) || (ok ? 0 : 1),
    // Node's own runner names also the tests that have passed.
    output: ok ? '' : output.replace(/^✔.*\n/gm, ''),
  };
}

function sum(results: (CheckResult | 0)[]): CheckResult {
  const all = results.filter((one) => one !== 0);

  return {
    passed: all.reduce((total, { passed }) => total + passed, 0),
    failed: all.reduce((total, { failed }) => total + failed, 0),
    output: all
      .map(({ output }) => output)
      .filter(Boolean)
      .join('\n\n'),
  };
}
