import { inject } from '@angular/core';

import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSwipeItemsNavigator } from '@/services/lists/swipe-items-navigator';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSplitViewComponent } from '@/ui/split-view/split-view';
import {
  type AddonModForumDiscussionItem,
  AddonModForumDiscussionsSource,
} from '../components/index/discussions-source';

/** What ties the screen of a discussion to the list from which it was opened. Make it while the screen is made. */
export class BesideDiscussions {
  /** Leads to the next discussion; nothing for those opened by a link. */
  readonly navigator?: CoreSwipeItemsNavigator<
    AddonModForumDiscussionItem,
    AddonModForumDiscussionsSource
  >;

  private readonly splitView = inject(CoreSplitViewComponent, { optional: true });
  private readonly path = CoreNavigator.getCurrentPath();
  private readonly prefix: string;

  constructor() {
    const data = CoreNavigator.getRouteData(CoreNavigator.getCurrentRoute()!);
    this.prefix = data['discussionsPathPrefix'] ?? '';
    const courseId = CoreNavigator.getRouteNumberParam('courseId');
    const cmId = CoreNavigator.getRouteNumberParam('cmId');
    if (courseId && cmId && data['swipeEnabled'] !== false) {
      this.navigator = new CoreSwipeItemsNavigator(
        CoreItemsSourcesTracker.getOrCreateSource(AddonModForumDiscussionsSource, [
          courseId,
          cmId,
          this.prefix,
        ]),
      );
    }
  }

  /** Whether the list is there beside the screen. */
  get isBeside(): boolean {
    return !!this.splitView?.isWide;
  }

  /** Back to the list, when there is nothing to see here any more. */
  async leave(): Promise<void> {
    const steps = this.path.match(/\/new\/\d+/) ? 2 : 1;
    const up = '../'.repeat(steps + (this.prefix ? 1 : 0));
    await (this.isBeside ? CoreNavigator.navigate(up) : CoreNavigator.back());
  }
}
