import { ChangeDetectionStrategy, Component } from '@angular/core';

import {
  ACTIVITY_PAGE_PARTS,
  CoreCourseModuleMainActivityPage,
} from '@/course/module/main-activity-page';
import { CoreNavigator } from '@/services/navigation/navigator';
import { AddonModWikiIndexComponent } from './wiki-index';

/** A page of a wiki on a screen of its own, so that the way back leads to the page before. */
@Component({
  selector: 'page-addon-mod-wiki-index',
  templateUrl: '../../../course/module/main-activity-page.html',
  styleUrl: '../../../course/module/module-page.scss',
  imports: ACTIVITY_PAGE_PARTS,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModWikiIndexPage extends CoreCourseModuleMainActivityPage<AddonModWikiIndexComponent> {
  protected readonly mainComponent = AddonModWikiIndexComponent;

  private readonly place = {
    action: CoreNavigator.getRouteParam<string>('action'),
    pageId: CoreNavigator.getRouteNumberParam('pageId'),
    unsentId: CoreNavigator.getRouteParam<string>('unsentId'),
    groupId: CoreNavigator.getRouteNumberParam('groupId'),
    userId: CoreNavigator.getRouteNumberParam('userId'),
  };

  protected override readonly hasLargeTitle = !(this.place.pageId || this.place.unsentId);

  protected override get data(): Record<string, unknown> {
    return { ...super.data, ...this.place };
  }
}
