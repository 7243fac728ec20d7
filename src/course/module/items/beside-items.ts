import type { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import type { ActivityItemsSourceClass } from './activity-list-base';

/** What ties the screen of an activity's item to the list of the activity. Make it while the screen is made. */
export class CoreBesideActivityList<
  Item extends object,
  Source extends CoreActivityItemsSource<Item>,
> extends CoreBesideList<Item, Source> {
  /** For the screen to read from. The list has one of its own, so that neither changes what the other shows. */
  readonly source: Source;

  constructor(sourceClass: ActivityItemsSourceClass<Source & CoreActivityItemsSource<Item>>) {
    const { isAlone } = CoreNavigator.getRouteData(CoreNavigator.getCurrentRoute()!);
    const courseId = CoreNavigator.getRouteNumberParam('courseId');
    const cmId = CoreNavigator.getRouteNumberParam('cmId');
    super(
      courseId && cmId && !isAlone
        ? CoreItemsSourcesTracker.getOrCreateSource(sourceClass, [courseId, cmId])
        : undefined,
    );
    this.source = new sourceClass(courseId ?? 0, cmId ?? 0);
  }
}
