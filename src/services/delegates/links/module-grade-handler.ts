import { CoreSites } from '@/services/sites/sites';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from './link-handler';

/**
 * Takes links to the grades of an activity: the person's own ones lead to the activity. Those that show other people's
 * grades too need a subclass.
 */
export class CoreContentLinksModuleGradeHandler extends CoreContentLinksHandlerBase {
  pattern: RegExp;
  /** Whether the app can show other people's grades in the activity too, with `goToReview`. */
  canReview = false;

  constructor(
    protected readonly addon: string,
    protected readonly modName: string,
    public name = `${addon}GradeLinkHandler`,
  ) {
    super();
    this.pattern = new RegExp(`/mod/${modName}/grade\\.php.*[?&]id=\\d+`);
    this.featureName = `CoreCourseModuleDelegate_${addon}`;
  }

  override async isEnabled(
    siteId: string,
    _url: string,
    { userid }: Record<string, string>,
  ): Promise<boolean> {
    return (
      this.canReview || !userid || Number(userid) === (await CoreSites.getSite(siteId)).getUserId()
    );
  }

  getActions(
    _siteIds: string[],
    url: string,
    params: Record<string, string>,
    courseId?: number,
  ): CoreContentLinksActionData[] {
    const cmId = idFrom(params, 'id');
    if (!cmId) {
      return [];
    }

    return [
      {
        action: async (siteId) => {
          if (this.canReview) {
            return this.goToReview(url, params, courseId, siteId);
          }
          const { CoreCourseHelper } = await import('@/services/course/course-helper');
          await CoreCourseHelper.navigateToModule(cmId, { courseId, siteId });
        },
      },
    ];
  }

  /** Shows the grade that the link is about. */
  protected async goToReview(
    _url: string,
    _params: Record<string, string>,
    _courseId?: number,
    _siteId?: string,
  ): Promise<void> {
    throw new Error(`${this.name} can't review grades`);
  }
}
