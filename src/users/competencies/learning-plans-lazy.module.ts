/*
 * Maps the addresses below the learning plans to pages. A plan is itself an item of one list and
 * the head of another, so the same address can lead to different pages, depending on the width of
 * the screen and on how many segments follow.
 */
import { NgModule } from '@angular/core';
import { RouterModule, type UrlSegment } from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { itemsBesideList, itemsOnTopOfList, listRoutes } from '@/services/navigation/route-helpers';
import { AddonCompetencyCompetenciesPage } from './competency/competencies-page';
import { AddonCompetencyCompetencyPage } from './competency/competency-page';
import { AddonCompetencyCompetencySummaryPage } from './competency/summary-page';
import { ADDON_COMPETENCY_PLAN_PAGE_NAME, ADDON_COMPETENCY_SUMMARY_PAGE_NAME } from './pages';
import { AddonCompetencyPlanListPage } from './plans/plan-list-page';
import { AddonCompetencyPlanPage } from './plans/plan-page';

const PLAN = `:planId/${ADDON_COMPETENCY_PLAN_PAGE_NAME}`;
/**
 * One definition for both layouts, so that a competency opens the same page on top of its list and
 * beside it.
 */
const competency = { path: ':competencyId', component: AddonCompetencyCompetencyPage };

/**
 * In wide windows, a plan opens beside the list of plans, and a competency beside those of its plan. Alone, the address of a
 * plan is one of the first list.
 */
const hasCompetency = (_: unknown, segments: UrlSegment[]) =>
  CoreScreen.isTablet && segments.length > 2;

/**
 * The first match wins, so the summary, with the longest path, goes first. `2/plan/3` has three
 * segments and passes `hasCompetency` on a tablet, which opens the plan's competencies as a list.
 * `2/plan` has two, fails it, and falls through to the list of plans.
 */
@NgModule({
  imports: [
    RouterModule.forChild([
      {
        path: `${PLAN}/:competencyId/${ADDON_COMPETENCY_SUMMARY_PAGE_NAME}`,
        component: AddonCompetencyCompetencySummaryPage,
        data: { backTo: '..' },
      },
      ...itemsOnTopOfList([competency], PLAN),
      {
        path: PLAN,
        component: AddonCompetencyCompetenciesPage,
        canMatch: [hasCompetency],
        children: itemsBesideList([competency]),
        data: { backTo: '../..' },
      },
      ...listRoutes({ path: '', component: AddonCompetencyPlanListPage }, [
        { path: PLAN, component: AddonCompetencyPlanPage },
      ]),
    ]),
  ],
})
export class AddonCompetencyLearningPlansLazyModule {}
