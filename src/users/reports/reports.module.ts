import { NgModule } from '@angular/core';

import { provideLink } from '@/services/delegates/link';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { providePages } from '@/services/navigation/feature-pages';
import { CoreNavigator } from '@/services/navigation/navigator';

const PAGE = 'reportbuilder';
const NAME = 'CoreReportBuilder';
const NEEDS = 'core_reportbuilder_list_reports';

/** Reports that a site has made for some of its people. */
@NgModule({
  providers: [
    providePages({
      [PAGE]: () => import('./list-page').then((m) => m.CoreReportBuilderListPage),
      [`${PAGE}/:id`]: () => import('./report-page').then((m) => m.CoreReportBuilderReportPage),
    }),
    provideUserEntry({
      name: NAME,
      icon: 'fas-rectangle-list',
      title: 'core.reportbuilder.reports',
      priority: 200,
      contexts: [CoreUserDelegateContext.USER_MENU],
      needs: NEEDS,
      // Most people have none.
      isEnabledFor: async () => (await import('./report-builder')).CoreReportBuilder.hasReports(),
      open: () => CoreNavigator.navigateToSitePath(PAGE),
    }),
    provideLink({
      name: `${NAME}LinkHandler`,
      pattern: /\/reportbuilder\/(index\.php|view\.php.*[?&]id=\d+)/,
      feature: `CoreUserDelegate_${NAME}`,
      needs: NEEDS,
      open: ({ id, show }) => show(id('id') ? `${PAGE}/${id('id')}` : PAGE),
    }),
  ],
})
export class CoreReportBuilderModule {}
