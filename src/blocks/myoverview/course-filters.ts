import type { CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { searchable } from '@/services/text/searchable';
import { CoreConstants } from '@/services/constants';

/** A choice of courses that the site offers beside the usual ones. */
export interface CourseCustomFilter {
  name: string;
  courseids: number[];
}

export type CourseFilterName =
  'allincludinghidden' | 'all' | 'inprogress' | 'future' | 'past' | 'favourite' | 'hidden';

export type CourseSort = 'fullname' | 'shortname' | 'lastaccess';

type Test = (course: CoreEnrolledCourseRecord) => boolean;

/** What the filters need to know of the site: its time and how many days around a course count as part of it. */
export interface CourseTimes {
  now: number;
  daysBefore: number;
  daysAfter: number;
}

/** Which courses belong to each choice. People hide courses from all of them but two. */
export function courseFilters({
  now,
  daysBefore,
  daysAfter,
}: CourseTimes): Record<CourseFilterName, Test> {
  const day = CoreConstants.SECONDS_DAY;
  const isFuture: Test = ({ startdate = 0 }) => startdate - daysBefore * day > now;
  const isPast: Test = ({ enddate }) => !!enddate && enddate + daysAfter * day < now;
  const unlessHidden =
    (test: Test): Test =>
    (course) =>
      !course.hidden && test(course);

  return {
    allincludinghidden: () => true,
    all: unlessHidden(() => true),
    inprogress: unlessHidden((course) => !isFuture(course) && !isPast(course)),
    future: unlessHidden(isFuture),
    past: unlessHidden((course) => !isFuture(course) && isPast(course)),
    favourite: unlessHidden((course) => !!course.isfavourite),
    hidden: (course) => !!course.hidden,
  };
}

/** Finds courses that have every word of the text in one of their names, whatever the case and the accents. */
export function matchesText(text: string): Test {
  const words = searchable(text).split(/\s+/).filter(Boolean);

  return ({ fullname, displayname, shortname, categoryname = '' }) => {
    const names = searchable([fullname, displayname, shortname, categoryname].join(' '));
    return words.every((word) => names.includes(word));
  };
}

export function sortCourses(
  courses: CoreEnrolledCourseRecord[],
  sort: CourseSort,
  language: string,
): CoreEnrolledCourseRecord[] {
  const { compare } = new Intl.Collator(language, { numeric: true, sensitivity: 'base' });
  const byName = (a: CoreEnrolledCourseRecord, b: CoreEnrolledCourseRecord) =>
    compare(a.fullname, b.fullname);

  return courses.toSorted((a, b) => {
    const first =
      sort === 'lastaccess'
        ? (b.lastaccess ?? 0) - (a.lastaccess ?? 0)
        : sort === 'shortname'
          ? compare(a.shortname, b.shortname)
          : 0;
    return first || byName(a, b);
  });
}
