import type { CoreSite } from '@/services/sites/site';
import type { CoreGradesTableRecord } from './grades.contract';

/** What somebody has just got for their work in an activity. */
interface GivenGrade {
  courseId: number;
  cmId: number;
  userId: number;
  /** In words; "-" for none. */
  grade: string;
  /** Markup. */
  feedback: string;
  /** What else was judged: in words, too, by its number among the grades. */
  outcomes?: Record<string, string>;
}

/** What the site reckons from a grade, and only it knows. */
const UNKNOWN: Partial<CoreGradesTableRecord> = {
  percentage: '-',
  lettergrade: '-',
  rank: '-',
  contributiontocoursetotal: '-',
};

/** Brings up to date what the site has told of somebody's grades. One that was changed in the gradebook stays. */
export async function updateGradebook(
  site: CoreSite,
  { courseId, cmId, userId, grade, feedback, outcomes = {} }: GivenGrade,
): Promise<void> {
  const of = { courseid: courseId, userid: userId };
  await site.updateAnswers('gradereport_user_get_grade_items', of, (items) =>
    items.map((item) => {
      const given = item.outcomeid ? outcomes[item.itemnumber ?? ''] : grade;

      return item.cmid === cmId && given !== undefined && !item.gradeisoverridden
        ? { ...item, gradeformatted: given }
        : item;
    }),
  );
  await site.updateAnswers('gradereport_user_get_grades_table', of, (table) => ({
    ...table,
    rows: table.rows.map((row) =>
      row.cmid === cmId && row.itemmodule && !row.overridden && row.grade !== grade
        ? { ...row, ...UNKNOWN, grade, feedback }
        : row,
    ),
  }));
}
