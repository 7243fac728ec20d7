import { NgModule } from '@angular/core';

import { provideCourseTab } from '@/services/delegates/course-tab';
import { provideLink } from '@/services/delegates/link';
import { provideMenuPage } from '@/services/delegates/menu-page';
import { CoreNavigator } from '@/services/navigation/navigator';

const PAGE = 'search';
const entry = {
  name: 'CoreSearch',
  icon: 'fas-magnifying-glass',
  needs: 'core_search_get_results',
};

/** The search over the whole site, and inside a course. */
@NgModule({
  providers: [
    provideMenuPage({
      ...entry,
      page: PAGE,
      title: 'core.search',
      priority: 400,
      class: 'core-search-handler',
      routes: () => import('./search-lazy.module').then((m) => m.CoreSearchLazyModule),
    }),
    provideCourseTab({
      ...entry,
      page: '',
      title: 'core.search.searchcourse',
      priority: 100,
      isForGuests: true,
      getData: ({ id: courseId }) => ({
        open: () => CoreNavigator.navigateToSitePath(PAGE, { params: { courseId } }),
      }),
    }),
    provideLink({
      name: 'CoreSearchLinkHandler',
      pattern: /\/search\/index\.php/,
      feature: 'CoreMainMenuDelegate_CoreSearch',
      open: ({ params, id, show }) => show(PAGE, { query: params['q'], courseId: id('courseid') }),
    }),
  ],
})
export class CoreSearchModule {}
