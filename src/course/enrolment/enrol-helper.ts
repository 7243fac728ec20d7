import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourses, CoreCoursesProvider } from '@/services/course/courses';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CoreEvents } from '@/services/events/events';
import { requireDone } from '@/services/sites/failures';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { CoreEnrolmentMethod } from './enrolment.contract';

export interface CoreEnrolmentIcon {
  icon: string;
  /** The key of its title. */
  label: string;
  className: string;
}

/** The methods that people can use by themselves. Others, such as "manual", leave it to the school. */
const ICONS: Record<string, CoreEnrolmentIcon> = {
  self: {
    icon: 'fas-right-to-bracket',
    label: 'core.courses.selfenrolment',
    className: 'core-enrolment-self',
  },
  guest: {
    icon: 'fas-unlock',
    label: 'core.courses.allowguests',
    className: 'core-enrolment-guest',
  },
  fee: {
    icon: 'fas-credit-card',
    label: 'core.courses.enrolmentfee',
    className: 'core-enrolment-fee',
  },
};

const ON_THE_SITE = { id: 0, type: 'site', name: '', isopen: true, needskey: false };

/** How people come into courses. */
@Injectable({ providedIn: 'root' })
export class CoreEnrolHelperProvider {
  /** What lists show beside a course that the person doesn't take part in: how they could. */
  async getEnrolmentIcons(methods: string[], _courseId?: number): Promise<CoreEnrolmentIcon[]> {
    return methods.flatMap((method) => ICONS[method] ?? []);
  }

  /** The ways into a course, with those that are closed. */
  async getCourseMethods(
    { id, enrollmentmethods = [] }: Pick<CoreCourseRecord, 'id' | 'enrollmentmethods'>,
    { siteId, readingStrategy }: CoreSitesCommonWSOptions = {},
  ): Promise<CoreEnrolmentMethod[]> {
    const site = await CoreSites.getSite(siteId);
    if (!site.wsAvailable('core_enrol_get_course_methods')) {
      // Only the site's own page knows more than the names.
      const canJoin = enrollmentmethods.some((type) => type in ICONS && type !== 'guest');
      return canJoin ? [{ ...ON_THE_SITE, courseid: id }] : [];
    }

    return site.read(
      'core_enrol_get_course_methods',
      { courseid: id },
      {
        cacheKey: methodsKey(id),
        ...CoreSites.getReadingStrategyPreSets(readingStrategy),
      },
    );
  }

  async invalidateCourseMethods(courseId: number, siteId?: string): Promise<void> {
    await (await CoreSites.getSite(siteId)).invalidateWsCacheForKey(methodsKey(courseId));
  }

  /** Makes the person a student of the course. All lists of courses hear of it. */
  async join(
    course: CoreCourseRecord,
    { id }: CoreEnrolmentMethod,
    key?: string,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('enrol_self_join_course', { methodid: id, password: key }));
    await this.announceEnrolment(course, site.id);
  }

  /** Lets the person look inside a course that has a password for guests. The site remembers it. */
  async enterAsGuest(
    { id, courseid }: CoreEnrolmentMethod,
    password: string,
    siteId?: string,
  ): Promise<void> {
    const site = await CoreSites.getSite(siteId);
    requireDone(await site.write('enrol_guest_enter_course', { methodid: id, password }));
    await this.invalidateCourseMethods(courseid, site.id);
  }

  /** Tells all lists of courses that the person takes part in one more. */
  async announceEnrolment(course: CoreCourseRecord, siteId: string): Promise<void> {
    // First, so that whoever hears of it reads the new list.
    await CoreCourses.invalidateUserCourses(siteId);
    await this.invalidateCourseMethods(course.id, siteId);
    const { ACTION_ENROL, EVENT_MY_COURSES_UPDATED } = CoreCoursesProvider;
    const data = { courseId: course.id, course, action: ACTION_ENROL };
    CoreEvents.trigger(EVENT_MY_COURSES_UPDATED, data, siteId);
  }
}

export const CoreEnrolHelper = makeSingleton(CoreEnrolHelperProvider);

const methodsKey = (courseId: number) => `CoreEnrol:methods:${courseId}`;
