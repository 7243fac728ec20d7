import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  input,
  OnDestroy,
  OnInit,
  output,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleCompletionRecord } from '@/services/course/course.contract';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreModIconComponent } from '@/ui/module-icon/module-icon';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreCourseModuleManualCompletionComponent } from './manual-completion';

/** An activity in a list, as its handler wants it shown. A text between activities is shown as it is. */
@Component({
  selector: 'core-course-module',
  templateUrl: './module-item.html',
  styleUrl: './module-item.scss',
  imports: [
    CoreCourseModuleManualCompletionComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreModIconComponent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[class.indented]': 'indented' },
})
export class CoreCourseModuleComponent implements OnInit, OnDestroy {
  readonly module = input.required<CoreCourseModuleData>();
  /** The section around it. */
  readonly section = input<CoreCourseSectionData>();
  readonly showActivityDates = input(false, { transform: booleanAttribute });

  readonly completionChanged = output<CoreCourseModuleCompletionRecord>();

  protected indented = false;

  protected get hasView(): boolean {
    return CoreCourse.moduleHasView(this.module()) || !this.module().description;
  }

  protected get canOpen(): boolean {
    return (
      !!this.module().handlerData?.action &&
      CoreCourseHelper.canUserViewModule(this.module(), this.section())
    );
  }

  protected get isDimmed(): boolean {
    return this.module().visible === 0 || this.module().uservisible === false;
  }

  async ngOnInit(): Promise<void> {
    const { indent, course } = this.module();
    if (indent > 0) {
      const site = CoreSites.getRequiredCurrentSite();
      this.indented =
        (await CoreUtils.ignoreErrors(CoreCourse.isCourseIndentationEnabled(site, course))) ?? true;
    }
  }

  ngOnDestroy(): void {
    this.module().handlerData?.onDestroy?.();
  }

  protected moduleClicked(event: Event): void {
    const module = this.module();
    module.handlerData?.action?.(event, module, module.course);
  }

  protected changeCompletion(completion: CoreCourseModuleCompletionRecord): void {
    this.module().completiondata = completion;
    this.completionChanged.emit(completion);
  }
}
