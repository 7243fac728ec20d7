import { ChangeDetectionStrategy, Component } from '@angular/core';

import {
  ACTIVITY_PAGE_PARTS,
  CoreCourseModuleMainActivityPage,
} from '@/course/module/main-activity-page';
import { AddonModPageIndexComponent } from './page-index';

/** The screen of a page. */
@Component({
  selector: 'page-addon-mod-page-index',
  templateUrl: '../../course/module/main-activity-page.html',
  styleUrl: '../../course/module/module-page.scss',
  imports: ACTIVITY_PAGE_PARTS,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModPageIndexPage extends CoreCourseModuleMainActivityPage<AddonModPageIndexComponent> {
  protected readonly mainComponent = AddonModPageIndexComponent;
}
