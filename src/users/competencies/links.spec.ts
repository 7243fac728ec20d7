/*
 * Checks `pathOfLink` against a table of pages with their queries and the paths expected for them,
 * where undefined means that the app has no place for the link.
 */
import { CoreFollowedLink } from '@/services/delegates/link';
import { pathOfLink } from './links';

// The row with `../x` makes sure that an id which is no number counts as missing and never gets
// into a path.
it.each([
  ['plans.php', 'learningplans'],
  ['plans.php?userid=4', 'learningplans;userId=4'],
  ['plan.php?id=2', 'learningplans/2/plan'],
  [
    'user_competency_in_plan.php?planid=2&userid=4&competencyid=3',
    'learningplans;userId=4/2/plan/3',
  ],
  ['user_competency_in_plan.php?planid=2', undefined],
  ['user_competency_in_course.php?courseid=11&competencyid=3', 'coursecompetencies/11/3'],
  ['user_competency_in_course.php?courseid=../x&competencyid=3', undefined],
  ['user_competency.php?id=3', 'competency/3/summary'],
])('opens %s at %s', (page, path) => {
  const url = new URL(`https://school.example/admin/tool/lp/${page}`);
  const link = new CoreFollowedLink(url.href, Object.fromEntries(url.searchParams), 'site');
  expect(pathOfLink(link)).toBe(path);
});
