import type {
  CoreGradesTable,
  CoreGradesTableRecord,
  CoreGradeTexts,
} from '../../src/services/grades/grades.contract.ts';
import type { Person } from '../core/people.ts';
import type { DemoSite } from '../core/site.ts';
import type { Text } from '../core/text.ts';
import { iconOf } from '../courses/contents.ts';
import { coursesOf, teaches } from '../courses/data.ts';
import type { Call, OpenCall } from '../feature.ts';
import { gradeCategories, gradeColumns, type GradeCategory } from './seed.ts';
import { gradeOf, itemsOf, type Grade, type GradeItem } from './gradebook.ts';

const defaultColumns = ['weight', 'grade', 'range', 'percentage', 'feedback'];
const letters: [from: number, letter: string][] = [
  [0.85, 'A'],
  [0.75, 'B'],
  [0.65, 'C'],
  [0.5, 'D'],
  [0, 'E'],
];

/** Something in a course that was reckoned up for one person: graded itself, or by what is in it. */
interface Entry {
  item?: GradeItem;
  category?: GradeCategory;
  grade?: Grade;
  weight: number;
  entries: Entry[];
  /** Between 0 and 1; nothing while there is no grade. */
  result?: number;
}

/** Somebody's results in a course. People don't get to know hidden ones, nor do they count for them. */
function reckon(site: DemoSite, courseid: number, person: Person, showsHidden: boolean): Entry {
  const categories = gradeCategories.filter(({ course }) => course === courseid);
  const items = itemsOf(site, courseid).filter(({ hidden }) => !hidden || showsHidden);

  const inside = (parent?: number): Entry[] => [
    ...categories
      .filter((category) => category.parent === parent)
      .map((category) =>
        total({ category, weight: category.weight, entries: inside(category.id) }),
      ),
    ...items
      .filter((item) => item.category === parent)
      .map((item) => {
        const grade = gradeOf(site, item, person.id);
        const isKnown = !!grade && (!grade.hidden || showsHidden);
        const isOutcome = item.outcome !== undefined;
        return {
          item,
          grade: isKnown ? grade : undefined,
          weight: isOutcome ? 0 : (item.weight ?? 1),
          entries: [],
          result: isKnown ? resultOf(item, grade) : undefined,
        };
      }),
  ];
  return total({ weight: 1, entries: inside() });
}

/** What isn't graded yet doesn't count yet. */
function total(entry: Entry): Entry {
  const graded = entry.entries.filter(({ result }) => result !== undefined);
  const weights = sum(graded.map(({ weight }) => weight));
  const points = sum(graded.map(({ weight, result }) => weight * result!));
  return { ...entry, result: weights ? points / weights : undefined };
}

function resultOf({ scale, maximum }: GradeItem, { value }: Grade): number | undefined {
  if (value === null) {
    return undefined;
  }
  return scale ? (value - 1) / Math.max(1, scale.length - 1) : value / maximum!;
}

const sum = (numbers: number[]) => numbers.reduce((all, one) => all + one, 0);
const percent = (part: number) => `${Number((part * 100).toFixed(2))}%`;

/** What somebody's course comes to, in points of 100. */
export function courseGrade(site: DemoSite, courseid: number, person: Person): string {
  const { result } = reckon(site, courseid, person, false);
  return result === undefined ? '-' : (result * 100).toFixed(2);
}

export function gradesTable(call: Call, courseid: number, person: Person): CoreGradesTable {
  const { site, user, say } = call;
  const course = coursesOf(site).courses.find(({ id }) => id === courseid)!;
  const isTeacher = teaches(site, user, courseid);
  const columns = gradeColumns[courseid] ?? defaultColumns;
  const classmates = columns.includes('average')
    ? coursesOf(site)
        .enrolments.filter((entry) => entry.courseid === courseid && entry.role === 'student')
        .map(({ userid }) => reckon(site, courseid, site.person(userid)!, isTeacher))
    : [];

  const only = (texts: CoreGradeTexts): CoreGradeTexts =>
    Object.fromEntries(Object.entries(texts).filter(([name]) => columns.includes(name)));

  const rowsOf = (
    entry: Entry,
    level: number,
    share: number,
    others: Entry[],
  ): CoreGradesTableRecord[] => {
    const { category, entries } = entry;
    const name = say(category?.name ?? course.fullname);
    const id = category?.id ?? 0;
    const graded = sum(entries.filter(({ result }) => result !== undefined).map(weightOf));
    const all = sum(entries.map(weightOf));

    const rows = entries.flatMap((inner, index) => {
      const innerShare = inner.result === undefined ? 0 : (share * inner.weight) / (graded || 1);
      const same = others.map((other) => other.entries[index]);
      if (!inner.item) {
        return rowsOf(inner, level + 1, innerShare, same).map((row) =>
          row.itemtype === 'total' && row.id === -inner.category!.id
            ? { ...row, ...only({ weight: percent(inner.weight / all) }) }
            : row,
        );
      }
      return [
        {
          ...itemRow(inner.item, inner.grade, call),
          level: level + 1,
          ...only({
            ...gradeTexts(inner, call),
            weight: inner.weight ? percent(inner.weight / all) : '-',
            contributiontocoursetotal:
              inner.result === undefined ? '-' : percent(inner.result * innerShare),
            ...comparison(inner, same),
          }),
        },
      ];
    });
    const heading: CoreGradesTableRecord = { id, gradeitem: name, itemtype: 'category', level };
    const end: CoreGradesTableRecord = {
      id: -id || -1,
      gradeitem: category
        ? say({ en: `${name} in all`, id: `Jumlah ${name}` })
        : say({ en: 'Course total', id: 'Jumlah mata pelajaran' }),
      itemtype: 'total',
      level: level + 1,
      ...only({
        ...gradeTexts(entry, call),
        contributiontocoursetotal:
          category && entry.result !== undefined ? percent(entry.result * share) : '-',
        ...comparison(entry, others),
      }),
    };
    return [heading, ...rows, end];
  };

  return {
    courseid,
    userid: person.id,
    columns,
    rows: rowsOf(reckon(site, courseid, person, isTeacher), 0, 1, classmates),
  };
}

const weightOf = ({ weight }: Entry) => weight;

/** The row of an item without its place in the course. */
function itemRow(
  item: GradeItem,
  grade: Grade | undefined,
  { say, site }: OpenCall,
): CoreGradesTableRecord {
  const module = item.outcome === undefined ? item.module : undefined;
  const isTold = item.pass !== undefined && typeof grade?.value === 'number';
  return {
    id: item.id,
    gradeitem: say(item.name),
    itemtype: 'item',
    cmid: item.module?.id,
    ...(module && { itemmodule: module.modname, image: iconOf(site, module) }),
    ...(isTold && { passed: grade.value! >= item.pass! }),
    ...((item.hidden || grade?.hidden) && { hidden: true }),
    ...(grade?.overridden && { overridden: true }),
  };
}

function gradeTexts({ item, grade, result }: Omit<Entry, 'weight' | 'entries'>, call: OpenCall) {
  const { say } = call;
  const ends = item?.scale && [item.scale[0], item.scale.at(-1)!];
  return {
    grade: item
      ? gradeText(item, grade, say)
      : result === undefined
        ? '-'
        : (result * 100).toFixed(2),
    range: ends ? ends.map(say).join('&ndash;') : `0&ndash;${item?.maximum ?? 100}`,
    percentage: result === undefined ? '-' : percent(result),
    lettergrade: result === undefined ? '-' : letters.find(([from]) => result >= from)![1],
    feedback: grade?.feedback ? say(grade.feedback) : '-',
  };
}

export function gradeText(
  { scale }: GradeItem,
  grade: Grade | undefined,
  say: (text: Text) => string,
): string {
  if (typeof grade?.value !== 'number') {
    return '-';
  }
  return scale ? say(scale[grade.value - 1] ?? '-') : grade.value.toFixed(2);
}

/** Where somebody stands beside the others. */
function comparison({ result }: Entry, others: Entry[]): CoreGradeTexts {
  const results = others.flatMap((other) => other.result ?? []);
  return {
    rank:
      result === undefined
        ? '-'
        : `${results.filter((one) => one > result).length + 1}/${results.length}`,
    average: results.length ? percent(sum(results) / results.length) : '-',
  };
}
