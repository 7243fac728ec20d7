/** Stands after the id of a plan and names its page. */
export const ADDON_COMPETENCY_PLAN_PAGE_NAME = 'plan';
/** The same after the id of a competency, for what it is by itself. */
export const ADDON_COMPETENCY_SUMMARY_PAGE_NAME = 'summary';

const of = (userId?: number) => (userId ? `;userId=${userId}` : '');

/** Where somebody's learning plans are, and below that each of them. */
export const learningPlansPath = (userId?: number): string => `learningplans${of(userId)}`;

/** Where somebody's competencies of a course are, and below that each of them. */
export const courseCompetenciesPath = (courseId: number, userId?: number): string =>
  `coursecompetencies/${courseId}${of(userId)}`;
