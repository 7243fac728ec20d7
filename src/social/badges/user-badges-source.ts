import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreRouteParams } from '@/services/navigation/page-params';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { AddonBadges } from './badges';
import type { AddonBadgesIssuedBadge } from './badges.contract';

/** Somebody's badges: of a course, or of the whole site for course 0. */
export class AddonBadgesUserBadgesSource extends CoreSiteItemsSource<AddonBadgesIssuedBadge> {
  constructor(
    readonly COURSE_ID: number,
    readonly USER_ID: number,
  ) {
    super();
  }

  getItemPath({ uniquehash }: AddonBadgesIssuedBadge): string {
    return uniquehash;
  }

  override getItemQueryParams(): CoreRouteParams {
    return { courseId: this.COURSE_ID, userId: this.USER_ID };
  }

  override async invalidateCache(): Promise<void> {
    await AddonBadges.invalidateUserBadges(this.COURSE_ID, this.USER_ID, this.siteId);
  }

  protected async readPage(
    _page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonBadgesIssuedBadge>> {
    return { items: await AddonBadges.getUserBadges(this.COURSE_ID, this.USER_ID, options) };
  }
}
