/*
 * Reads plans and competencies from the site and reports which of them were looked at. Reads go
 * through the shared `reads`, reports through `CoreCourseLogHelper`. Every read has an
 * `invalidate` counterpart that names the same site function with the same parameters, so the two
 * have to be changed together. Nothing is caught here: a failing request rejects towards the
 * caller.
 */
import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreFeatureReads } from '@/services/sites/feature-reads';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import {
  type AddonCompetencyCourseCompetencies,
  type AddonCompetencyInCourse,
  type AddonCompetencyInPlan,
  type AddonCompetencyPlan,
  type AddonCompetencyPlanData,
  type AddonCompetencySummary,
  STATUS_COMPLETE,
} from './competency.contract';

const reads = new CoreFeatureReads('AddonCompetency');

/** What people are to learn, and how far they are. Without a user id, it is about the person who is signed in. */
@Injectable({ providedIn: 'root' })
export class AddonCompetencyProvider {
  async getLearningPlans(
    userId?: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonCompetencyPlan[]> {
    // Unwraps the list from the answer. Somebody without plans gets an empty array.
    return (await reads.read('tool_lp_data_for_plans_page', { userid: userId }, options)).plans;
  }

  /**
   * Give it the same `userId` as the read: leaving it out and writing out one's own id make
   * different parameters.
   */
  invalidateLearningPlans(userId?: number, siteId?: string): Promise<void> {
    return reads.expire('tool_lp_data_for_plans_page', { userid: userId }, siteId);
  }

  /** A plan with its competencies. */
  getLearningPlan(
    planId: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonCompetencyPlanData> {
    // The answer holds the plan itself besides its competencies and their ratings, so a list can
    // fill both from one request.
    return reads.read('tool_lp_data_for_plan_page', { planid: planId }, options);
  }

  /**
   * Names only the page of this plan. The list of plans and the single competencies in the plan
   * come from other site functions and have their own methods.
   */
  invalidateLearningPlan(planId: number, siteId?: string): Promise<void> {
    return reads.expire('tool_lp_data_for_plan_page', { planid: planId }, siteId);
  }

  /**
   * Takes no user id, unlike its counterpart for courses: the plan and the competency are all that
   * the site function is asked with.
   */
  getCompetencyInPlan(
    planId: number,
    competencyId: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonCompetencyInPlan> {
    const params = { planid: planId, competencyid: competencyId };

    return reads.read('core_competency_get_in_plan', params, options);
  }

  invalidateCompetencyInPlan(planId: number, competencyId: number, siteId?: string): Promise<void> {
    const params = { planid: planId, competencyid: competencyId };

    return reads.expire('core_competency_get_in_plan', params, siteId);
  }

  /** All competencies of a course, with what the person has got there. */
  getCourseCompetencies(
    courseId: number,
    userId?: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonCompetencyCourseCompetencies> {
    // Ratings differ from person to person, so the user is part of the parameters. Course 5 for
    // user 7 is asked as `{ courseid: 5, userid: 7 }`, and expiring that doesn't name the
    // signed-in person's own answer.
    const params = { courseid: courseId, userid: userId };

    return reads.read('core_competency_get_all_in_course', params, options);
  }

  invalidateCourseCompetencies(courseId: number, userId?: number, siteId?: string): Promise<void> {
    const params = { courseid: courseId, userid: userId };

    return reads.expire('core_competency_get_all_in_course', params, siteId);
  }

  getCompetencyInCourse(
    courseId: number,
    competencyId: number,
    userId?: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonCompetencyInCourse> {
    const params = { courseid: courseId, competencyid: competencyId, userid: userId };

    return reads.read('core_competency_get_in_course', params, options);
  }

  /**
   * All three ids are numbers, so the compiler doesn't notice when they are swapped. The course
   * comes first, then the competency, then the person.
   */
  invalidateCompetencyInCourse(
    courseId: number,
    competencyId: number,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    const params = { courseid: courseId, competencyid: competencyId, userid: userId };

    return reads.expire('core_competency_get_in_course', params, siteId);
  }

  /** A competency by itself, whoever is to have it. */
  getCompetencySummary(
    competencyId: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonCompetencySummary> {
    // There is no user to choose here: a `usercompetency` in the answer is the caller's own.
    return reads.read('core_competency_get_summary', { competencyid: competencyId }, options);
  }

  invalidateCompetencySummary(competencyId: number, siteId?: string): Promise<void> {
    return reads.expire('core_competency_get_summary', { competencyid: competencyId }, siteId);
  }

  // What people look at.

  async logCompetencyInPlanView(
    planId: number,
    competencyId: number,
    planStatus: number,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    // A finished plan is reported to a function of its own. Status 2 (`STATUS_COMPLETE`) takes the
    // first name, and 0, 1, 3 and 4 take the second. Both accept the same parameters, so one
    // object serves either.
    await CoreCourseLogHelper.log(
      planStatus === STATUS_COMPLETE
        ? 'core_competency_user_competency_plan_viewed'
        : 'core_competency_user_competency_viewed_in_plan',
      { planid: planId, competencyid: competencyId, userid: userId },
      { siteId },
    );
  }

  async logCompetencyInCourseView(
    courseId: number,
    competencyId: number,
    userId?: number,
    siteId?: string,
  ): Promise<void> {
    await CoreCourseLogHelper.log(
      'core_competency_user_competency_viewed_in_course',
      { courseid: courseId, competencyid: competencyId, userid: userId },
      { siteId },
    );
  }

  /**
   * For a competency outside any plan or course, so neither a place nor a person is sent.
   */
  async logCompetencyView(competencyId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log(
      'core_competency_competency_viewed',
      { competencyid: competencyId },
      { siteId },
    );
  }
}

/**
 * Lets classes that get nothing injected, such as the sources of the lists, use the service as
 * well.
 */
export const AddonCompetency = makeSingleton(AddonCompetencyProvider);
