/*
 * Maps the addresses below a course's competencies to pages: the summary of a competency, the
 * course's own page on mobile screens, and otherwise the list with a competency in it.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { listRoutes, screenConditionalRoutes } from '@/services/navigation/route-helpers';
import { AddonCompetencyCompetenciesPage } from './competency/competencies-page';
import { AddonCompetencyCompetencyPage } from './competency/competency-page';
import { AddonCompetencyCompetencySummaryPage } from './competency/summary-page';
import { AddonCompetencyCourseCompetenciesPage } from './course/course-competencies-page';
import { ADDON_COMPETENCY_SUMMARY_PAGE_NAME } from './pages';

/**
 * Angular takes the first route that matches, so the order counts. The empty path stands here
 * twice: on mobile screens the conditional route must come before the list, or the list would
 * answer in its place.
 */
@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: `:competencyId/${ADDON_COMPETENCY_SUMMARY_PAGE_NAME}`,
        component: AddonCompetencyCompetencySummaryPage,
        data: { backTo: '..' },
      },
      ...screenConditionalRoutes(
        [{ path: '', pathMatch: 'full', component: AddonCompetencyCourseCompetenciesPage }],
        () => CoreScreen.isMobile,
      ),
      ...listRoutes({ path: '', component: AddonCompetencyCompetenciesPage }, [
        { path: ':competencyId', component: AddonCompetencyCompetencyPage },
      ]),
    ]),
  ],
})
export class AddonCompetencyCourseDetailsLazyModule {}
