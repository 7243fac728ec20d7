import { onOneLine } from '@/services/text/one-line';
import type { CoreGradesTable, CoreGradesTableRecord, CoreGradeTexts } from './grades.contract';

/** What a grade may tell beside its value, in this order. Each has a text "core.grades." + its name. */
export const GRADE_DETAILS = [
  'weight',
  'grade',
  'range',
  'percentage',
  'lettergrade',
  'rank',
  'average',
  'feedback',
  'contributiontocoursetotal',
] as const satisfies (keyof CoreGradeTexts)[];

export interface CoreGradesTableColumn {
  /** "gradeitem", or what a grade tells. Its heading is the text "core.grades." + this name. */
  name: 'gradeitem' | keyof CoreGradeTexts;
  /** Whether it is left out where there is little room. */
  hiddenPhone: boolean;
}

export interface CoreGradesTableRow extends CoreGradesTableRecord {
  level: number;
  /** The ids of the categories around it. */
  parents: number[];
  /** Whether it tells more than its name and grade. */
  expandable: boolean;
  /** The id of the element with the details. */
  detailsid: string;
  /** Its name without markup. */
  ariaLabel: string;
  /** Whether the name can't be shown as plain text. */
  hasRichName: boolean;
  /** Whether it is graded in words and not in numbers. */
  isInWords: boolean;
  /** What stands in its columns, without markup. */
  cells: Partial<Record<string, string>>;
}

export interface CoreGradesFormattedTable {
  columns: CoreGradesTableColumn[];
  rows: CoreGradesTableRow[];
}

/** What sites write for nothing, and what editors leave of a text that was taken back. */
const NOTHING = /^(-|(<\/?(p|br|div|span)\b[^>]*>|&nbsp;|\s)*)$/i;

/** Whether the text says something. */
export function hasValue(text?: string): text is string {
  return !!text && !NOTHING.test(text);
}

/** The table as screens draw it. Categories get the grade, its range and the weight that they come to. */
export function formatTable({ columns, rows }: CoreGradesTable): CoreGradesFormattedTable {
  const plain = makeCleaner();
  const known = GRADE_DETAILS.filter((name) => columns.includes(name));
  // Feedback keeps its markup.
  const plainColumns = known.filter((name) => name !== 'feedback');
  const open: CoreGradesTableRow[] = [];
  const levels = readLevels(rows);
  const formatted = rows.map((record, index): CoreGradesTableRow => {
    const level = levels[index];
    open.length = Math.min(open.length, level);
    const cells = Object.fromEntries(plainColumns.map((name) => [name, plain(record[name])]));
    const row: CoreGradesTableRow = {
      ...record,
      level,
      parents: open.map(({ id }) => id),
      expandable:
        record.itemtype !== 'category' &&
        known.some((name) => name !== 'grade' && hasValue(record[name])),
      detailsid: `grade-${record.id}-details`,
      ariaLabel: plain(record.gradeitem),
      hasRichName: /<|\\[([]|\$\$/.test(record.gradeitem),
      isInWords: /\p{L}/u.test(`${cells['grade']}${cells['range']}`),
      cells,
    };
    if (row.itemtype === 'category') {
      open.push(row);
    } else if (row.itemtype === 'total') {
      Object.assign(open.at(-1)?.cells ?? {}, {
        grade: row.cells['grade'],
        weight: row.cells['weight'],
        range: row.cells['range'],
      });
    }

    return row;
  });

  return {
    columns: [
      { name: 'gradeitem', hiddenPhone: false },
      ...known.map((name) => ({ name, hiddenPhone: name !== 'grade' })),
    ],
    rows: formatted,
  };
}

/** Takes the markup out of texts. Most of them, such as ranges, come again and again. */
function makeCleaner(): (text?: string) => string {
  const cleaned = new Map<string, string>();

  return (text = '') => {
    const result = cleaned.get(text) ?? onOneLine(text);
    cleaned.set(text, result);

    return result;
  };
}

/** How many categories are around each row. Older sites tell how many rows a category spans instead. */
function readLevels(rows: CoreGradesTableRecord[]): number[] {
  const ends: number[] = [];

  return rows.map(({ level, rowspan = 1, itemtype }, index) => {
    while (ends.length && ends.at(-1)! <= index) {
      ends.pop();
    }
    const depth = ends.length;
    if (itemtype === 'category') {
      ends.push(index + rowspan);
    }

    return level ?? depth;
  });
}
