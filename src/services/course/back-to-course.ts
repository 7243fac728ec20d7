import type { Params } from '@angular/router';

import { CoreNavigator } from '../navigation/navigator';
import { MAIN_MENU_PATH } from '../navigation/paths';
import { CoreSites } from '../sites/sites';
import { CORE_COURSE_PAGE_NAME, CORE_SITE_HOME_PATH } from './course';

/** The way back for pages that belong to the course of their parameter `courseId`. */
export function backToCourse({ courseId }: Params): string | undefined {
  const id = Number(courseId);
  if (id === CoreSites.getCurrentSiteHomeId()) {
    return `${MAIN_MENU_PATH}/${CORE_SITE_HOME_PATH}`;
  }

  return id
    ? `${MAIN_MENU_PATH}/${CoreNavigator.getCurrentMainMenuTab()}/${CORE_COURSE_PAGE_NAME}/${id}`
    : undefined;
}
