import { test } from '../support/test.ts';

/** One line of the table that `npm run bench` prints. */
export interface Row {
  what: string;
  app: string;
  comparison: string;
  /** How many times the comparison the app takes. */
  ratio: number;
  /** The highest ratio that we want. */
  target: number;
}

export const ROW = 'measured';

/** Compares how long the app takes with something plain that was measured in the same run, since machines differ. */
export function report(what: string, times: number[], plainTimes: number[], target: number): void {
  const [app, plain] = [median(times), median(plainTimes)];
  addRow({
    what,
    app: milliseconds(app),
    comparison: milliseconds(plain),
    ratio: app / plain,
    target,
  });
}

/** For what people wait for, whatever else the machine could do. */
export function reportTime(what: string, times: number[], limit: number): void {
  const app = median(times);
  const comparison = `${milliseconds(limit)} allowed`;
  addRow({ what, app: milliseconds(app), comparison, ratio: app / limit, target: 1 });
}

/** For what should be as much as before: page nodes, listeners, bytes. */
export function reportGrowth(what: string, before: number, after: number, target: number): void {
  const [app, comparison] = [after, before].map((value) => value.toLocaleString('en'));
  addRow({ what, app, comparison: `${comparison} before`, ratio: after / before, target });
}

export function addRow(row: Row): void {
  test.info().annotations.push({ type: ROW, description: JSON.stringify(row) });
}

function median(values: number[]): number {
  const sorted = values.toSorted((a, b) => a - b);

  return sorted[Math.floor(sorted.length / 2)];
}

const milliseconds = (value: number) => `${value.toFixed(value < 10 ? 1 : 0)} ms`;
