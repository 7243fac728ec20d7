import { ChangeDetectionStrategy, Component } from '@angular/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonModPageRecord } from './page.contract';
import { AddonModPage } from './page-service';

/** A page: a text to read. */
@Component({
  selector: 'addon-mod-page-index',
  template: `
    <core-course-activity [activity]="this">
      <core-format-text
        [text]="content()?.content"
        [component]="component"
        [componentId]="componentId"
      />
    </core-course-activity>
  `,
  imports: [CoreCourseActivityComponent, CoreFormatTextComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModPageIndexComponent extends CoreCourseResourceComponentBase<AddonModPageRecord> {
  readonly provider = AddonModPage;

  protected fetchContent(): Promise<AddonModPageRecord> {
    return AddonModPage.getPageData(this.courseId(), this.componentId);
  }

  protected override async logActivity(): Promise<void> {
    this.analyticsLogEvent('mod_page_view_page');
    await AddonModPage.logView(this.module().instance, this.courseId());
  }
}
