import type { CoreCourseRecord, CoreEnrolledCourseRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import {
  CoreCourseOptionsDelegate,
  type CoreCourseOptionsHandlerToDisplay,
} from '@/services/delegates/courses/course-options-delegate';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { answerSoon } from '@/services/sync/patience';
import { CoreUtils } from '@/services/util/utils';
import { CoreEnrolHelper } from '../enrolment/enrol-helper';
import type { CoreEnrolmentMethod } from '../enrolment/enrolment.contract';

export type SummarisedCourse = CoreCourseRecord & Partial<CoreEnrolledCourseRecord>;

/** A course, and the ways into it. */
export interface CourseSummary {
  course: SummarisedCourse;
  isEnrolled: boolean;
  /** Whether they could only look on. */
  isGuest: boolean;
  isTeacher: boolean;
  canAccessCourse: boolean;
  /** False when it can't be found out now how to come in. */
  knowsMethods: boolean;
  selfEnrolInstances: CoreEnrolmentMethod[];
  guestMethod?: CoreEnrolmentMethod;
  hasBrowserEnrolments: boolean;
  courseMenuHandlers: CoreCourseOptionsHandlerToDisplay[];
}

/** Reads what there is to know of a course. The list from which people come may know it too, as `given`. */
export async function readSummary(
  courseId: number,
  given: SummarisedCourse | undefined,
  site: CoreSite,
  options: CoreSitesCommonWSOptions,
): Promise<CourseSummary> {
  const ownCourses = await CoreUtils.ignoreErrors(CoreCourses.getUserCourses(options), []);
  const own = ownCourses.find(({ id }) => id === courseId);
  const course = { ...(await readCourse(courseId, own ?? given, options)), ...own };
  const isEnrolled = !!own;

  const [methods, rights] = await Promise.all([
    isEnrolled
      ? []
      : CoreEnrolHelper.getCourseMethods(course, options).catch((error) =>
          CoreUtils.isWebServiceError(error) ? [] : undefined,
        ),
    answerSoon(CoreCourses.getUserAdministrationOptions([courseId], options)),
  ]);
  const isTeacher = !!rights?.[courseId]?.['update'];
  // Managers and administrators get in without taking part.
  const isGuest = !isEnrolled && !isTeacher && !site.isAdmin();
  const open = methods?.filter(({ isopen }) => isopen) ?? [];
  const guestMethod = isGuest ? open.find(({ type }) => type === 'guest') : undefined;
  const canAccessCourse = !isGuest || !!guestMethod;

  return {
    course,
    isEnrolled,
    isGuest,
    isTeacher,
    canAccessCourse,
    knowsMethods: !!methods,
    selfEnrolInstances: open.filter(({ type }) => type === 'self'),
    guestMethod,
    hasBrowserEnrolments: open.some(({ type }) => type !== 'self' && type !== 'guest'),
    courseMenuHandlers:
      canAccessCourse && !guestMethod?.needskey
        ? await CoreCourseOptionsDelegate.getHandlersToDisplay(course, false, isGuest)
        : [],
  };
}

/** What somebody knows already is better than nothing. */
async function readCourse(
  courseId: number,
  known: SummarisedCourse | undefined,
  options: CoreSitesCommonWSOptions,
): Promise<SummarisedCourse> {
  try {
    const [course] = await CoreCourses.getCoursesByField('id', courseId, options);
    if (!course) {
      throw new CoreError(Translate.instant('core.courses.notfound'));
    }

    return course;
  } catch (error) {
    if (known) {
      return known;
    }
    throw error;
  }
}
