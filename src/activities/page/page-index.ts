import { ChangeDetectionStrategy, Component, input } from '@angular/core';

import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import type { AddonModPageRecord } from './page.contract';
import { ADDON_MOD_PAGE_COMPONENT } from './page-service';

/** The text of a page. */
@Component({
  selector: 'addon-mod-page-index',
  template: `
    <core-format-text
      [text]="page().content"
      contextLevel="module"
      [contextInstanceId]="module().id"
      [courseId]="module().course"
      [component]="component"
      [componentId]="module().id"
    />
  `,
  imports: [CoreFormatTextComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModPageIndexComponent {
  readonly module = input.required<CoreCourseModuleData>();
  readonly page = input.required<AddonModPageRecord>();

  protected readonly component = ADDON_MOD_PAGE_COMPONENT;
}
