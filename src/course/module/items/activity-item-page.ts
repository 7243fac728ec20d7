import { Directive } from '@angular/core';

import type { CoreActivityProvider } from '@/services/course/activity-provider';
import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { listen } from '@/services/events/events';
import { type CoreNavigationOptions, CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import type { CorePageWithItem } from '@/ui/list/item';
import type { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreCoursePageLoad } from '@/ui/page-content/page-load';

/**
 * The base of the screens of an activity's items. It reads again when work for the activity was sent or stored. A subclass
 * reads the item, and shows it in `core-item`.
 */
@Directive()
export abstract class CoreActivityItemPage<Content = unknown>
  extends CoreCoursePageLoad<Content>
  implements CorePageWithItem
{
  protected abstract readonly provider: CoreActivityProvider;
  /** `new CoreBesideActivityList(…)` with the class of the list's source. */
  abstract readonly beside: CoreBesideList;

  protected readonly siteId = CoreSites.getCurrentSiteId();
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;

  /** Where the item is now, until the page has moved there. */
  private newPath?: string;

  constructor() {
    super();
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName }) => {
        if (modName === this.provider.modName) {
          void this.loadAgain();
        }
      },
      this.siteId,
    );
  }

  ionViewDidEnter(): void {
    void this.followItem();
  }

  async doRefresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await this.refresh(refresher);
  }

  /** For what is changed at once, such as a rating: what is stored lacks it. */
  protected expire(): void {
    void this.invalidateContent();
  }

  /** Opens another one of the activity's `items`, such as an editor: `openItem('entry/12/edit')`. */
  protected async openItem(path: string, options?: CoreNavigationOptions): Promise<void> {
    const place = `mod_${this.provider.modName}/${this.courseId}/${this.cmId}`;
    const { courseId, cmId } = this;
    const withIds = { ...options, params: { courseId, cmId, ...options?.params } };
    await (this.beside.open(path, withIds) ??
      CoreNavigator.navigateToSitePath(`${place}/${path}`, options));
  }

  /** How the site calls an item that was sent since the page was opened, else the same. The page then moves to its path. */
  protected async findSent<Data>(
    work: CoreOfflineWork<Data>,
    id: string,
    pathOf: (id: string) => string,
  ): Promise<string> {
    const { itemId = id } = (await CoreOfflineSend.getOutcome(work, this.siteId, id)) ?? {};
    if (itemId !== id) {
      void this.moveTo(pathOf(itemId));
    }

    return itemId;
  }

  /** The site has the item now, under another name. The list marks it there, and swiping goes on from it. */
  protected async moveTo(path: string): Promise<void> {
    this.newPath = path;
    await this.followItem();
  }

  private async followItem(): Promise<void> {
    const { newPath } = this;
    if (newPath && (await this.beside.isShown())) {
      // The page may be kept, and opened again for another item.
      this.newPath = undefined;
      await this.openItem(newPath, { replace: true });
    }
  }

  protected async invalidateContent(): Promise<void> {
    await this.provider.invalidateContent(this.cmId, this.courseId, this.siteId);
  }
}
