import { booleanAttribute, ChangeDetectionStrategy, Component, input, output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import { CORE_COURSE_MODULE_REMINDERS } from '@/services/course/course';
import type {
  CoreCourseModuleCompletionData,
  CoreCourseModuleData,
} from '@/services/course/course-data';
import { CoreCollapsibleItemDirective } from '@/ui/collapsible-item/collapsible-item';
import { onByDefault } from '@/ui/flag-input';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreKeptUntilComponent } from '@/ui/not-sent/kept-until';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRemindersDateComponent } from '@/ui/reminders/reminders-date';
import { CoreCourseModuleCompletionComponent } from './completion';

/** How much of a description shows before "Show more". */
const FOLDED = 120;
const UNFOLDED = 100_000;

/**
 * What people should know about an activity, at the top of its page: its dates, whether they have done it, its
 * description, and whether something still has to be sent. What stands inside follows the description.
 */
@Component({
  selector: 'core-course-module-info',
  templateUrl: './module-info.html',
  styleUrl: './module-info.scss',
  imports: [
    CoreCollapsibleItemDirective,
    CoreCourseModuleCompletionComponent,
    CoreFormatTextComponent,
    CoreRemindersDateComponent,
    CoreKeptUntilComponent,
    CoreNoticeComponent,
    CoreWaitingTextPipe,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseModuleInfoComponent {
  readonly module = input.required<CoreCourseModuleData>();
  /** Plug-ins may say it. It does nothing. */
  readonly courseId = input<number>();
  readonly description = input<string | null>();
  /** The owner of the files in the description. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** Shows long descriptions whole. */
  readonly expandDescription = input(false, { transform: booleanAttribute });
  readonly showAvailabilityInfo = input(false, { transform: booleanAttribute });
  readonly showManualCompletion = input(true, { transform: onByDefault });
  /** Whether something of the person's waits on this device. */
  readonly hasDataToSync = input(false, { transform: booleanAttribute });

  readonly completionChanged = output<CoreCourseModuleCompletionData>();

  protected readonly remindersOwner = CORE_COURSE_MODULE_REMINDERS;

  protected get moduleName(): string {
    return CoreCourse.translateModuleName(this.module().modname, this.module().modplural);
  }

  protected get foldedHeight(): number {
    return this.expandDescription() ? UNFOLDED : FOLDED;
  }
}
