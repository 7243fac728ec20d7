import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
} from '@/services/delegates/links/link-handler';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreMainMenuHomeHandlerService } from '../home/home-handler';
import { CoreDashboardHomeHandlerService } from './dashboard-handler';

/** Takes links to the person's dashboard. */
@Injectable({ providedIn: 'root' })
export class CoreDashboardLinkHandlerService extends CoreContentLinksHandlerBase {
  name = 'CoreDashboardLinkHandler';
  override featureName = 'CoreMainMenuDelegate_CoreCoursesDashboard';
  pattern = /\/my(\/|\/index\.php)?([?#]|$)/;

  getActions(): CoreContentLinksActionData[] {
    const path = `${CoreMainMenuHomeHandlerService.PAGE_NAME}/${CoreDashboardHomeHandlerService.PAGE_NAME}`;

    return [
      {
        action: (siteId) =>
          CoreNavigator.navigateToSitePath(path, { siteId, preferCurrentTab: false }),
      },
    ];
  }
}

export const CoreDashboardLinkHandler = makeSingleton(CoreDashboardLinkHandlerService);
