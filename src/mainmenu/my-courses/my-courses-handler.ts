import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourses } from '@/services/course/courses';
import type {
  CoreMainMenuDisplayData,
  CoreMainMenuHandler,
} from '@/services/delegates/main-menu-delegate';
import { CoreSites } from '@/services/sites/sites';
import { CoreMainMenuHomeHandler } from '../home/home-handler';

/** Values of the site information's `userhomepage`. */
const HOMEPAGE_MYCOURSES = 3;
const HOMEPAGE_URL = 4;

const PRIORITY = 900;

/** The tab of the main menu with the person's courses. */
@Injectable({ providedIn: 'root' })
export class CoreCoursesMyCoursesMainMenuHandlerService implements CoreMainMenuHandler {
  static readonly PAGE_NAME = 'courses';

  readonly name = 'CoreCoursesMyCourses';
  readonly priority = PRIORITY;
  private readonly data: CoreMainMenuDisplayData = {
    title: 'core.courses.mycourses',
    page: CoreCoursesMyCoursesMainMenuHandlerService.PAGE_NAME,
    class: 'core-courses-my-courses-handler',
    icon: 'fas-graduation-cap',
  };

  async isEnabled(): Promise<boolean> {
    const site = CoreSites.getRequiredCurrentSite();
    if (CoreCourses.isMyCoursesDisabledInSite(site)) {
      return false;
    }

    // Older sites have no page of courses: there they are on the dashboard and the front page.
    return site.isVersionGreaterEqualThan('4.0') || !(await CoreMainMenuHomeHandler.isEnabled());
  }

  /** The tab comes before the home screen for those who want to see their courses first. */
  getDisplayData(): CoreMainMenuDisplayData {
    const page = CoreSites.getCurrentSite()?.getInfo()?.userhomepage;
    const isFirst = page === HOMEPAGE_MYCOURSES || page === HOMEPAGE_URL;
    this.data.priority = isFirst ? PRIORITY + 200 : PRIORITY;

    return this.data;
  }
}

export const CoreCoursesMyCoursesMainMenuHandler = makeSingleton(
  CoreCoursesMyCoursesMainMenuHandlerService,
);
