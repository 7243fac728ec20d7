import type { CoreCourseSectionData } from '@/services/course/course-data';

/** So many activities fill most screens. */
const ENOUGH = 8;

/** What people see first of the sections, from one of them on. */
export function firstScreenOf(
  sections: CoreCourseSectionData[],
  startId: number | undefined,
  collapsed: number[],
): CoreCourseSectionData[] {
  const start = sections.findIndex(({ id }) => id === startId);
  let count = 0;

  return sections.slice(Math.max(start, 0)).filter(({ id, contents }) => {
    const isSeen = count < ENOUGH;
    count += collapsed.includes(id) ? 1 : contents.length;

    return isSeen;
  });
}
