/*
 * Translates links to the site's competency pages into paths of the app, from the name of the page
 * and the ids in its query.
 */
import type { CoreFollowedLink } from '@/services/delegates/link';
import {
  ADDON_COMPETENCY_PLAN_PAGE_NAME,
  ADDON_COMPETENCY_SUMMARY_PAGE_NAME,
  courseCompetenciesPath,
  learningPlansPath,
} from './pages';

/** Where the app has what a page of the site shows; nothing when the address lacks an id. */
export function pathOfLink({ url, id }: CoreFollowedLink): string | undefined {
  // Takes `plan` from `/lp/plan.php`. Without a match the name is undefined and ends in the
  // default case.
  const page = /\/lp\/(\w+)\.php/.exec(url)?.[1];
  // The query's `id` means a plan on one page and a competency on another, so both variables may
  // hold the same number. Only the cases below decide which of them counts.
  const [userId, courseId, planId] = [id('userid'), id('courseid'), id('planid') ?? id('id')];
  const competencyId = id('competencyid') ?? id('id');
  const plan = planId
    ? `${learningPlansPath(userId)}/${planId}/${ADDON_COMPETENCY_PLAN_PAGE_NAME}`
    : undefined;

  switch (page) {
    case 'plans':
      return learningPlansPath(userId);
    case 'plan':
      return plan;
    case 'user_competency_in_plan':
      return plan && competencyId ? `${plan}/${competencyId}` : undefined;
    case 'user_competency_in_course':
      return courseId && competencyId
        ? `${courseCompetenciesPath(courseId, userId)}/${competencyId}`
        : undefined;
    case 'user_competency':
      return competencyId
        ? `competency/${competencyId}/${ADDON_COMPETENCY_SUMMARY_PAGE_NAME}`
        : undefined;
    default:
      return undefined;
  }
}
