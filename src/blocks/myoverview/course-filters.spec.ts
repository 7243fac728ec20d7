/*
 * Checks the filters, the text search and the sorting of courses against a fixed time. Five
 * courses stand for the cases that matter, and each row of the table lists the IDs that a filter
 * must let through.
 */
import { makeCourse } from '@/testing/courses';
import { courseFilters, matchesText, sortCourses } from './course-filters';

const DAY = 86_400;
const NOW = 100 * DAY;

describe('Filters of courses', () => {
  // A favourite as well as course 5, but only this one passes the favourite filter, since 5 is
  // hidden.
  const running = makeCourse(1, { startdate: NOW - DAY, enddate: NOW + DAY, isfavourite: true });
  const endless = makeCourse(2);
  const future = makeCourse(3, { startdate: NOW + 2 * DAY });
  const past = makeCourse(4, { startdate: DAY, enddate: NOW - 2 * DAY });
  const hidden = makeCourse(5, { hidden: true, isfavourite: true });
  const courses = [running, endless, future, past, hidden];

  it.each([
    ['allincludinghidden', 0, [1, 2, 3, 4, 5]],
    ['all', 0, [1, 2, 3, 4]],
    ['inprogress', 0, [1, 2]],
    ['future', 0, [3]],
    ['past', 0, [4]],
    ['favourite', 0, [1]],
    ['hidden', 0, [5]],
    // The site counts some days before and after as part of the course.
    ['inprogress', 3, [1, 2, 3, 4]],
    ['past', 3, []],
  ] as const)('%s, with %i days around a course: %j', (name, days, expected) => {
    // With 3 days, course 3 counts as begun from NOW - 1 day and course 4 ends at NOW + 1 day, so
    // both move to inprogress.
    const tests = courseFilters({ now: NOW, daysBefore: days, daysAfter: days });
    expect(courses.filter(tests[name]).map(({ id }) => id)).toEqual(expected);
  });

  it('finds words in any order, whatever the accents', () => {
    const course = makeCourse(6, { fullname: 'Bahasa Prancis: Écrire', shortname: 'FR-11' });
    // An empty text has no words to look for, so it matches every course.
    expect(
      ['', ' ecrire', 'PRANCIS bahasa', 'fr-11 écr'].map((t) => matchesText(t)(course)),
    ).toEqual([true, true, true, true]);
    expect(matchesText('bahasa inggris')(course)).toBe(false);
  });

  it('sorts numbers by their value, and what was never opened last', () => {
    // Only "class 9" has been opened. The other two tie at 0 and fall back to their names, Art
    // before Class 10.
    const names = ['Class 10', 'class 9', 'Art'].map((fullname, index) =>
      makeCourse(index, { fullname, lastaccess: index === 1 ? 5 : undefined }),
    );
    const sorted = (sort: 'fullname' | 'lastaccess') =>
      sortCourses(names, sort, 'en').map(({ fullname }) => fullname);
    expect(sorted('fullname')).toEqual(['Art', 'class 9', 'Class 10']);
    expect(sorted('lastaccess')).toEqual(['class 9', 'Art', 'Class 10']);
  });
});
