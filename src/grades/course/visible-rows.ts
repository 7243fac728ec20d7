import type { CoreGradesTableRow } from '@/services/grades/format-table';

/** The rows that aren't folded away with one of their categories. */
export function visibleRows(
  rows: CoreGradesTableRow[],
  folded: ReadonlySet<number>,
): CoreGradesTableRow[] {
  return rows.filter(({ parents }) => !parents.some((id) => folded.has(id)));
}

/** The outermost categories inside the course: folded, they say in a few lines where somebody stands. */
export function outerCategories(rows: CoreGradesTableRow[]): number[] {
  return rows
    .filter(({ itemtype, level }) => itemtype === 'category' && level === 1)
    .map(({ id }) => id);
}
