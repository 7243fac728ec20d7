import {
  ChangeDetectionStrategy,
  Component,
  input,
  OnChanges,
  type SimpleChanges,
  type Type,
  viewChild,
} from '@angular/core';

import type { CoreCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import {
  CoreCourseFormatDelegate,
  type CoreCourseFormatData,
  type CoreCourseFormatView,
} from '@/services/delegates/courses/course-format-delegate';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import type { readDisplay } from './display-choices';
import { CoreCourseSectionListComponent } from './section-list';

/** Shows the contents of a course in its format: as the list of its sections, where the format has no way of its own. */
@Component({
  selector: 'core-course-format',
  template: `
    @if (isKnown) {
      @if (component) {
        <core-dynamic-component [component]="component" [data]="data" />
      } @else {
        <core-course-section-list
          [course]="course()"
          [sections]="sections()"
          [display]="display()"
          [initialSectionId]="initialSectionId()"
          [initialSectionNumber]="initialSectionNumber()"
        />
      }
    }
  `,
  imports: [CoreCourseSectionListComponent, CoreDynamicComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseFormatComponent implements OnChanges {
  readonly course = input.required<CoreCourseRecord>();
  readonly sections = input.required<CoreCourseSectionData[]>();
  readonly initialSectionId = input<number>();
  readonly initialSectionNumber = input<number>();
  readonly moduleId = input<number>();
  /** How the person likes to see the course; the list of sections reads it itself when absent. */
  readonly display = input<Awaited<ReturnType<typeof readDisplay>>>();

  protected isKnown = false;
  protected component?: Type<CoreCourseFormatView>;
  protected data?: CoreCourseFormatData;

  private readonly shown =
    viewChild<CoreDynamicComponent<CoreCourseFormatView>>(CoreDynamicComponent);

  async ngOnChanges({ course }: SimpleChanges): Promise<void> {
    if (course && course.previousValue?.format !== this.course().format) {
      this.component = await CoreCourseFormatDelegate.getComponent(this.course());
    }
    if (this.component) {
      await this.prepareData();
    }
    this.isKnown = true;
  }

  /** Has a format with a way of its own read anew what it shows. */
  async doRefresh(
    refresher?: HTMLIonRefresherElement,
    done?: () => void,
    showErrors?: boolean,
  ): Promise<void> {
    await this.shown()?.instance?.doRefresh?.(refresher, done, showErrors);
  }

  takesInput(): boolean {
    return !!this.shown()?.instance?.canLeave;
  }

  async canLeave(): Promise<boolean> {
    return (await this.shown()?.instance?.canLeave?.()) ?? true;
  }

  private async prepareData(): Promise<void> {
    const { id } = this.course();
    const sections = this.sections();
    await CoreCourseHelper.addHandlerDataForModules(sections, id, { forCoursePage: true });
    if (sections === this.sections()) {
      this.data = {
        course: this.course(),
        sections,
        initialSectionId: this.initialSectionId(),
        initialSectionNumber: this.initialSectionNumber(),
        moduleId: this.moduleId(),
      };
    }
  }
}
