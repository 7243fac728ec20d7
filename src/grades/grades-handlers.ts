import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CoreCourses } from '@/services/course/courses';
import type {
  CoreCourseOptionsDisplayData,
  CoreCourseOptionsHandler,
} from '@/services/delegates/courses/course-options-delegate';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from '@/services/delegates/links/link-handler';
import {
  CoreUserDelegateContext,
  type CoreUserProfileDisplayData,
  type CoreUserProfileHandler,
  CoreUserProfileHandlerType,
} from '@/services/delegates/user-delegate';
import { CoreGrades } from '@/services/grades/grades';
import {
  CORE_GRADES_COURSE_TAB,
  CORE_GRADES_PAGE_NAME,
  CoreGradesHelper,
} from '@/services/grades/grades-helper';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';

/** The tab of a course with the person's grades. Those who teach choose whose. */
@Injectable({ providedIn: 'root' })
export class CoreGradesCourseOptionHandlerService implements CoreCourseOptionsHandler {
  static readonly OWN_PAGE_NAME = 'grades';
  static readonly ALL_PAGE_NAME = 'allgrades';

  readonly name = CORE_GRADES_COURSE_TAB;
  readonly priority = 400;

  async isEnabled(): Promise<boolean> {
    return CoreSites.getRequiredCurrentSite().wsAvailable('gradereport_user_get_grades_table');
  }

  async isEnabledForCourse({ id }: CoreCourseRecord, isGuest: boolean): Promise<boolean> {
    return !isGuest && CoreGrades.isPluginEnabledForCourse(id);
  }

  async getDisplayData({ id }: CoreCourseRecord): Promise<CoreCourseOptionsDisplayData> {
    const { OWN_PAGE_NAME, ALL_PAGE_NAME } = CoreGradesCourseOptionHandlerService;

    return {
      title: 'core.grades.grades',
      page: (await CoreGrades.canSeeAllGrades(id)) ? ALL_PAGE_NAME : OWN_PAGE_NAME,
      class: 'core-grades-course-handler',
    };
  }

  async invalidateEnabledForCourse(): Promise<void> {
    await Promise.all([
      CoreCourses.invalidateUserNavigationOptions(),
      CoreCourses.invalidateUserAdministrationOptions(),
    ]);
  }
}

export const CoreGradesCourseOptionHandler = makeSingleton(CoreGradesCourseOptionHandlerService);

/** Leads from somebody's profile to their grades, and from the user menu to one's own. */
@Injectable({ providedIn: 'root' })
export class CoreGradesUserHandlerService implements CoreUserProfileHandler {
  readonly name = 'CoreGrades';
  readonly priority = 400;
  readonly type = CoreUserProfileHandlerType.LIST_ITEM;

  async isEnabled(): Promise<boolean> {
    return CoreSites.getRequiredCurrentSite().wsAvailable('gradereport_user_get_grades_table');
  }

  async isEnabledForContext(context: CoreUserDelegateContext, courseId = 0): Promise<boolean> {
    return (
      context !== CoreUserDelegateContext.COURSE || CoreGrades.isPluginEnabledForCourse(courseId)
    );
  }

  async isEnabledForUser(
    { id }: CoreUserProfileRecord,
    context: CoreUserDelegateContext,
    courseId = 0,
  ): Promise<boolean> {
    const isOwn = id === CoreSites.getCurrentSiteUserId();

    return (
      isOwn ||
      (context === CoreUserDelegateContext.COURSE && (await CoreGrades.canSeeAllGrades(courseId)))
    );
  }

  getDisplayData(): CoreUserProfileDisplayData {
    return {
      icon: 'fas-chart-bar',
      title: 'core.grades.grades',
      class: 'core-grades-user-handler',
      action: (event, { id }, context, courseId) => {
        event.preventDefault();
        event.stopPropagation();
        void (context === CoreUserDelegateContext.COURSE && courseId
          ? CoreGradesHelper.goToGrades(courseId, id)
          : CoreNavigator.navigateToSitePath(CORE_GRADES_PAGE_NAME));
      },
    };
  }
}

export const CoreGradesUserHandler = makeSingleton(CoreGradesUserHandlerService);

/** Takes links to grades: those of a course, of somebody in it, or of all courses. */
@Injectable({ providedIn: 'root' })
export class CoreGradesLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreGradesLinkHandler';
  pattern = /\/grade\/report\/(user|grader|overview)(\/index\.php|\/?$|\/?\?)/;

  override async isEnabled(
    siteId: string,
    url: string,
    params: Record<string, string>,
  ): Promise<boolean> {
    const courseId = idFrom(params, 'id');

    return url.includes('/overview')
      ? true
      : !!courseId && CoreGrades.isPluginEnabledForCourse(courseId, siteId);
  }

  getActions(
    _siteIds: string[],
    url: string,
    params: Record<string, string>,
  ): CoreContentLinksActionData[] {
    return [
      {
        action: (siteId) =>
          url.includes('/overview')
            ? CoreNavigator.navigateToSitePath(CORE_GRADES_PAGE_NAME, { siteId })
            : CoreGradesHelper.goToGrades(
                idFrom(params, 'id')!,
                idFrom(params, 'userid'),
                undefined,
                siteId,
              ),
      },
    ];
  }
}

export const CoreGradesLinkHandler = makeSingleton(CoreGradesLinkHandlerService);
