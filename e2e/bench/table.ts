import type { Reporter, TestCase, TestError, TestResult } from '@playwright/test/reporter';

import { ROW, type Row } from './report.ts';

/** Prints all that was measured as one table, and what couldn't be measured below it. */
export default class Table implements Reporter {
  private readonly rows: Row[] = [];
  private readonly failures: string[] = [];

  onTestEnd(test: TestCase, { annotations, status, error }: TestResult): void {
    annotations
      .filter(({ type }) => type === ROW)
      .forEach(({ description }) => this.rows.push(JSON.parse(description!) as Row));
    if (status !== 'passed' && status !== 'skipped') {
      this.failures.push(
        `Not measured: ${test.title}\n  ${error?.message?.split('\n')[0] ?? status}`,
      );
    }
  }

  onError({ message }: TestError): void {
    this.failures.push(`Not measured: ${message}`);
  }

  onEnd(): void {
    const cells = this.rows.map(({ what, app, comparison, ratio, target }) => [
      what,
      app,
      comparison,
      ratio.toFixed(2),
      `at most ${target}`,
      ratio <= target ? 'met' : 'NOT MET',
    ]);
    const table = [['', 'app', 'comparison', 'ratio', 'target', ''], ...cells];
    const widths = table[0].map((_, column) => Math.max(...table.map((row) => row[column].length)));
    const lines = table.map((row) => row.map((cell, column) => cell.padEnd(widths[column])));

    console.log([...lines.map((line) => line.join('  ').trimEnd()), ...this.failures].join('\n'));
  }

  printsToStdio(): boolean {
    return true;
  }
}
