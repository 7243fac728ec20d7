import type { Check } from './checks.ts';

const total = { passed: 0, failed: 0 };

/** Runs a check and prints what came of it: one line when all is well. Answers whether it is. */
export async function report(name: string, check: Check, paths: string[]): Promise<boolean> {
  const start = performance.now();
  const { passed, failed, output } = await check(paths);
  total.passed += passed;
  total.failed += failed;
  if (!passed && !failed) {
    return true;
  }

  const seconds = Math.round((performance.now() - start) / 1000);
  const tests =
    passed + failed > 1 ? `, ${failed ? `${failed} of ` : ''}${passed + failed} tests` : '';
  console.log(`${failed ? '✗' : '✓'} ${name} (${seconds} s${tests})`);
  if (output) {
    console.log(output.replace(/^(?=.)/gm, '    '));
  }

  return !failed;
}

/** Prints the sum of all checks, as the last line, and has the program fail if one did. */
export function reportTotal(): void {
  console.log(`${total.passed} passed, ${total.failed} failed`);
  process.exitCode = total.failed ? 1 : 0;
}
