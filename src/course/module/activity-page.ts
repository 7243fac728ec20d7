import { ChangeDetectionStrategy, Component, inject, type Type } from '@angular/core';
import { ActivatedRoute } from '@angular/router';

import { ACTIVITY_PAGE_PARTS, CoreCourseModuleMainActivityPage } from './main-activity-page';
import type { CoreCourseResourceComponentBase } from './resource-base';

/** The screen of an activity that needs nothing beside its main component. See `activityRoute`. */
@Component({
  selector: 'page-core-course-activity',
  templateUrl: './main-activity-page.html',
  styleUrl: './module-page.scss',
  imports: ACTIVITY_PAGE_PARTS,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseActivityPage extends CoreCourseModuleMainActivityPage {
  private readonly routeData = inject(ActivatedRoute).snapshot.data;
  protected readonly mainComponent = this.routeData[
    'mainComponent'
  ] as Type<CoreCourseResourceComponentBase>;
  protected override readonly isList = !!this.routeData['isList'];
}
