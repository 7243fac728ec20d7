import { CoreSiteItemsSource } from '../lists/site-items-source';
import type { CoreRouteParams } from '../navigation/page-params';
import type { CoreSitesCommonWSOptions } from '../sites/read-options';
import type { CoreActivityProvider } from './activity-provider';

/** The items of an activity. Their screens are opened with the ids of the course and the module. */
export abstract class CoreActivityItemsSource<
  Item extends object = object,
  Activity extends { name?: string } = { name?: string },
  Choice extends object = object,
  About = unknown,
> extends CoreSiteItemsSource<Item, Choice, About> {
  /** There once something was read. */
  activity?: Activity;

  protected abstract readonly provider: Pick<CoreActivityProvider, 'invalidateContent'>;

  constructor(
    readonly COURSE_ID: number,
    readonly CM_ID: number,
  ) {
    super();
  }

  protected abstract readActivity(options: CoreSitesCommonWSOptions): Promise<Activity>;

  override getItemQueryParams(_item: Item): CoreRouteParams {
    return { courseId: this.COURSE_ID, cmId: this.CM_ID };
  }

  override async invalidateCache(): Promise<void> {
    await this.provider.invalidateContent(this.CM_ID, this.COURSE_ID, this.siteId);
  }

  protected override async prepare(options: CoreSitesCommonWSOptions): Promise<void> {
    this.activity = await this.readActivity(options);
  }
}
