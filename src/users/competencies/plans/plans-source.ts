/*
 * Supplies one person's learning plans to the list page and to swiping between plans, each with a
 * name and a colour for its status. Reading and expiring use the same `USER_ID`, so a refresh
 * concerns the list that is shown.
 */
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { AddonCompetency } from '../competency';
import { type AddonCompetencyPlan, STATUS_ACTIVE, STATUS_COMPLETE } from '../competency.contract';
import { AddonCompetencyHelper } from '../competency-helper';
import { ADDON_COMPETENCY_PLAN_PAGE_NAME } from '../pages';

export interface AddonCompetencyListedPlan extends AddonCompetencyPlan {
  statusname: string;
  /** A colour of the kit. */
  statuscolor: string;
}

/**
 * Other statuses are left out on purpose: `readPage` gives them `warning`.
 */
const COLORS: Record<number, string> = {
  [STATUS_ACTIVE]: 'success',
  [STATUS_COMPLETE]: 'danger',
};

/** Somebody's learning plans. */
export class AddonCompetencyPlansSource extends CoreSiteItemsSource<AddonCompetencyListedPlan> {
  /** Nobody's id for the person who is signed in. */
  constructor(readonly USER_ID?: number) {
    super();
  }

  getItemPath({ id }: AddonCompetencyPlan): string {
    // Relative to the list, so plan 2 is at `2/plan`. The routes expect this form.
    return `${id}/${ADDON_COMPETENCY_PLAN_PAGE_NAME}`;
  }

  override async invalidateCache(): Promise<void> {
    await AddonCompetency.invalidateLearningPlans(this.USER_ID, this.siteId);
  }

  protected async readPage(
    _page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonCompetencyListedPlan>> {
    // The plans come in one answer, so the page number is not used.
    const plans = await AddonCompetency.getLearningPlans(this.USER_ID, options);

    return {
      items: plans.map((plan) => ({
        ...plan,
        statusname: AddonCompetencyHelper.getPlanStatusName(plan.status),
        statuscolor: COLORS[plan.status] ?? 'warning',
      })),
    };
  }
}
