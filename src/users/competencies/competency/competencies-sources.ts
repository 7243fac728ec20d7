/*
 * Supplies the lists of competencies, one source for a plan and one for a course. Each reads
 * through `AddonCompetency` and flattens the answer, so that a row is the competency itself with a
 * single `rating`, wherever that came from. `invalidateCache` expires the very answer that
 * `readPage` asks for, so both must use the same ids.
 */
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { AddonCompetency } from '../competency';
import type {
  AddonCompetencyCompetency,
  AddonCompetencyPlan,
  AddonCompetencyRating,
} from '../competency.contract';

export interface AddonCompetencyListedCompetency extends AddonCompetencyCompetency {
  rating?: AddonCompetencyRating;
}

/** What somebody is to learn. */
export abstract class AddonCompetencyCompetenciesSource extends CoreSiteItemsSource<AddonCompetencyListedCompetency> {
  /** The plan that they belong to, if it is one, once it was read. */
  plan?: AddonCompetencyPlan;

  /**
   * Competency 12 has the path `12`. The rating plays no part in it.
   */
  getItemPath({ id }: AddonCompetencyListedCompetency): string {
    return String(id);
  }
}

/** The competencies of a learning plan. */
export class AddonCompetencyPlanCompetenciesSource extends AddonCompetencyCompetenciesSource {
  constructor(readonly PLAN_ID: number) {
    super();
  }

  override async invalidateCache(): Promise<void> {
    await AddonCompetency.invalidateLearningPlan(this.PLAN_ID, this.siteId);
  }

  /**
   * The page number is ignored because one answer holds the entire plan. `plan` is set on the way,
   * so it is undefined until the first read succeeds, and each later read replaces it.
   */
  protected async readPage(
    _page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonCompetencyListedCompetency>> {
    const { plan, competencies } = await AddonCompetency.getLearningPlan(this.PLAN_ID, options);
    this.plan = plan;

    // The rating from the day a plan was finished goes before the current one. If both are there,
    // a later change of `usercompetency` doesn't show; without `usercompetencyplan` the current
    // one does.
    return {
      items: competencies.map(({ competency, usercompetency, usercompetencyplan }) => ({
        ...competency,
        rating: usercompetencyplan ?? usercompetency,
      })),
    };
  }
}

/** The competencies of a course, with the ratings of one person. */
export class AddonCompetencyCourseCompetenciesSource extends AddonCompetencyCompetenciesSource {
  /** No user's id for the person who is signed in. */
  constructor(
    readonly COURSE_ID: number,
    readonly USER_ID?: number,
  ) {
    super();
  }

  override async invalidateCache(): Promise<void> {
    await AddonCompetency.invalidateCourseCompetencies(this.COURSE_ID, this.USER_ID, this.siteId);
  }

  protected async readPage(
    _page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonCompetencyListedCompetency>> {
    const { COURSE_ID: courseId, USER_ID: userId } = this;
    const { competencies } = await AddonCompetency.getCourseCompetencies(courseId, userId, options);

    // Somebody who wasn't rated in the course keeps the row, with `rating` undefined.
    return {
      items: competencies.map(({ competency, usercompetencycourse }) => ({
        ...competency,
        rating: usercompetencycourse,
      })),
    };
  }
}
