import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseModuleComponent } from '@/course/module/module-item';
import { sectionContentIsModule } from '@/services/course/sections';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';

/** The section that a site shows on its home page. */
@Component({
  selector: 'core-sitehome-section',
  templateUrl: './site-home-section.html',
  styleUrl: './site-home-section.scss',
  imports: [CoreNoticeComponent, CoreCourseModuleComponent, CoreFormatTextComponent, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreSiteHomeSectionComponent {
  readonly section = input.required<CoreCourseSectionData>();

  protected readonly isModule = sectionContentIsModule;
}
