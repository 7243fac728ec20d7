/*
 * Gives the page of a competency one interface for a plan and for a course. `findPlace` picks
 * between the two from the route and binds their ids into the returned object, so the page passes
 * just a competency and a site. `read` brings both answers into the shape of `ShownCompetency`,
 * and `logView` takes that result back, because it finds the competency's name, the person and the
 * plan's status there. So a view can be logged only after a read.
 */
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { AddonCompetency } from '../competency';
import {
  type AddonCompetencyActivity,
  type AddonCompetencyRating,
  type AddonCompetencyUserCompetencySummary,
  STATUS_COMPLETE,
} from '../competency.contract';
import { AddonCompetencyHelper } from '../competency-helper';
import {
  type AddonCompetencyCompetenciesSource,
  AddonCompetencyCourseCompetenciesSource,
  AddonCompetencyPlanCompetenciesSource,
} from './competencies-sources';

/** What somebody sees of a person's competency. */
export interface ShownCompetency {
  summary: AddonCompetencyUserCompetencySummary;
  rating?: AddonCompetencyRating;
  /** Those that teach it, in a course. */
  activities?: AddonCompetencyActivity[];
  /** Of the plan, if it is in one. */
  planStatus?: number;
}

/** Where a person is to reach a competency. */
export interface CompetencyPlace {
  readonly source: AddonCompetencyCompetenciesSource;
  readonly courseId?: number;
  read(competencyId: number, options: CoreSitesCommonWSOptions): Promise<ShownCompetency>;
  /**
   * Has to name the same ids as `read`, or the next read could still be answered from what was
   * kept.
   */
  expire(competencyId: number, siteId: string): Promise<void>;
  /**
   * `shown` must come from a `read` of the same competency: the id is taken from the first
   * argument, but the name and the person from `shown`.
   */
  logView(competencyId: number, shown: ShownCompetency, siteId: string): Promise<void>;
}

/** The place that the address names: a plan, or else a course. */
export function findPlace(): CompetencyPlace {
  const planId = CoreNavigator.getRouteNumberParam('planId');

  // A plan wins when the route has both ids. The course id is required only without a plan, so the
  // address of a plan may lack it.
  return planId
    ? inPlan(planId)
    : inCourse(
        CoreNavigator.getRequiredRouteNumberParam('courseId'),
        CoreNavigator.getRouteNumberParam('userId'),
      );
}

const inPlan = (planId: number): CompetencyPlace => ({
  source: CoreItemsSourcesTracker.getOrCreateSource(AddonCompetencyPlanCompetenciesSource, [
    planId,
  ]),

  async read(competencyId, options) {
    const { plan, usercompetencysummary: summary } = await AddonCompetency.getCompetencyInPlan(
      planId,
      competencyId,
      options,
    );
    // The site gives either a rating that belongs to the plan or the person's general one.
    const { usercompetency, usercompetencyplan } = summary;

    // The plan's own rating goes first, and `??` falls back on the general one only when the first
    // is null or undefined. With neither, `rating` stays undefined and no badge is shown.
    return {
      summary: withStatusName(summary),
      rating: usercompetencyplan ?? usercompetency,
      planStatus: plan.status,
    };
  },

  expire: (competencyId, siteId) =>
    AddonCompetency.invalidateCompetencyInPlan(planId, competencyId, siteId),

  async logView(competencyId, { summary, planStatus }, siteId) {
    // The log call and the event both need the status. Without one, or with 0, nothing is logged.
    if (!planStatus) {
      return;
    }
    const userid = otherUserId(summary);
    // Awaited, but a failure is swallowed, so the event below is sent even if the site could not
    // log the view.
    await CoreUtils.ignoreErrors(
      AddonCompetency.logCompetencyInPlanView(planId, competencyId, planStatus, userid, siteId),
    );
    // Not waited for: logging a view does not depend on analytics. The name in `ws` follows the
    // status, since a completed plan has a log function of its own.
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws:
        planStatus === STATUS_COMPLETE
          ? 'core_competency_user_competency_plan_viewed'
          : 'core_competency_user_competency_viewed_in_plan',
      name: summary.competency.competency.shortname,
      data: {
        id: competencyId,
        category: 'competency',
        planid: planId,
        planstatus: planStatus,
        userid,
      },
      url: CoreUrl.addParamsToUrl('/admin/tool/lp/user_competency_in_plan.php', {
        planid: planId,
        userid,
        competencyid: competencyId,
      }),
    });
  },
});

const inCourse = (courseId: number, userId?: number): CompetencyPlace => ({
  courseId,
  source: CoreItemsSourcesTracker.getOrCreateSource(AddonCompetencyCourseCompetenciesSource, [
    courseId,
    userId,
  ]),

  async read(competencyId, options) {
    // `userId` may be undefined here, when the route names only the course. It is passed on as it
    // is in reading, expiring and logging, so that the three speak of the same person.
    const { coursemodules, usercompetencysummary: summary } =
      await AddonCompetency.getCompetencyInCourse(courseId, competencyId, userId, options);

    return {
      summary: withStatusName(summary),
      rating: summary.usercompetencycourse ?? summary.usercompetency,
      activities: coursemodules,
    };
  },

  expire: (competencyId, siteId) =>
    AddonCompetency.invalidateCompetencyInCourse(courseId, competencyId, userId, siteId),

  async logView(competencyId, { summary }, siteId) {
    // This one is for analytics alone and comes from the answer, not from the route. If the route
    // names the signed-in person, it is undefined although `userId` is set.
    const userid = otherUserId(summary);
    await CoreUtils.ignoreErrors(
      AddonCompetency.logCompetencyInCourseView(courseId, competencyId, userId, siteId),
    );
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_competency_user_competency_viewed_in_course',
      name: summary.competency.competency.shortname,
      data: { id: competencyId, category: 'competency', courseid: courseId, userid },
      url: CoreUrl.addParamsToUrl('/admin/tool/lp/user_competency_in_course.php', {
        courseid: courseId,
        competencyid: competencyId,
        userid,
      }),
    });
  },
});

/** In the site's words for the review, if it has any. */
const withStatusName = (
  summary: AddonCompetencyUserCompetencySummary,
): AddonCompetencyUserCompetencySummary => {
  const { usercompetency } = summary;
  // A person without a record for this competency counts as status 0 here, but the name found for
  // that is dropped again below.
  const statusname = AddonCompetencyHelper.getCompetencyStatusName(usercompetency?.status ?? 0);

  // The order of the spread matters: a `statusname` sent by the site overwrites ours, which
  // therefore only fills a gap. A missing `usercompetency` stays missing. The copy leaves the
  // object that was read unchanged.
  return { ...summary, usercompetency: usercompetency && { statusname, ...usercompetency } };
};

/** Nothing for the person who is signed in. */
const otherUserId = ({ user }: AddonCompetencyUserCompetencySummary): number | undefined =>
  user.id === CoreSites.getCurrentSiteUserId() ? undefined : user.id;
