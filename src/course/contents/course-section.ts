import {
  booleanAttribute,
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  output,
} from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import type { CoreCourseSectionData } from '@/services/course/course-data';
import { sectionContentIsModule } from '@/services/course/sections';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreCourseModuleComponent } from '../module/module-item';
import { CoreCourseSectionDownloadComponent } from './section-download';

/** A section of a course with its activities, and with the sections inside it. */
@Component({
  selector: 'core-course-section',
  templateUrl: './course-section.html',
  styleUrl: './course-section.scss',
  imports: [
    CoreCourseModuleComponent,
    CoreCourseSectionDownloadComponent,
    CoreFormatTextComponent,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[id]': '"core-section-" + section().id' },
})
export class CoreCourseSectionComponent {
  readonly section = input.required<CoreCourseSectionData>();
  /** The ids of the sections of which only the name is shown. */
  readonly collapsed = input<number[]>([]);
  /** The section that matters now. */
  readonly currentId = input<number>();
  /** The module that the person looked at last. */
  readonly lastViewedId = input<number>();
  readonly canDownload = input(false, { transform: booleanAttribute });
  readonly showActivityDates = input(false, { transform: booleanAttribute });
  readonly showCompletionConditions = input(false, { transform: booleanAttribute });

  /** Somebody wants to open or close the section with this id. */
  readonly toggled = output<number>();

  protected readonly entries = computed(() =>
    this.section().contents.map((entry) =>
      sectionContentIsModule(entry)
        ? { id: `module ${entry.id}`, module: entry }
        : { id: `section ${entry.id}`, inner: entry },
    ),
  );

  protected get isOpen(): boolean {
    return !this.collapsed().includes(this.section().id);
  }
}
