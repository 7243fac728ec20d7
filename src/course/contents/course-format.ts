import {
  ChangeDetectionStrategy,
  Component,
  inject,
  input,
  OnChanges,
  signal,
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
import { CoreSilentError } from '@/services/errors/errors';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreLatest } from '@/services/util/latest';
import { CoreDynamicComponent } from '@/ui/dynamic-component/dynamic-component';
import type { readDisplay } from './display-choices';
import { CoreCourseSectionListComponent } from './section-list';

interface FormatView {
  component?: Type<CoreCourseFormatView>;
  data?: CoreCourseFormatData;
}

/** Shows the contents of a course in its format: as the list of its sections, where the format has no way of its own. */
@Component({
  selector: 'core-course-format',
  template: `
    @if (view(); as view) {
      @if (view.component) {
        <core-dynamic-component [component]="view.component" [data]="view.data" />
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
  // Formats and activities of all kinds may stand inside it.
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

  /** The format's own way to show the course, if it has one. */
  protected readonly view = signal<FormatView | undefined>(undefined);

  private readonly shown =
    viewChild<CoreDynamicComponent<CoreCourseFormatView>>(CoreDynamicComponent);

  /** A format that puts this component into its own markup wants the list of sections there. */
  private readonly isInsideFormat: boolean = !!inject(CoreCourseFormatComponent, {
    optional: true,
    skipSelf: true,
  });
  private readonly latest = new CoreLatest();

  constructor() {
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => void this.show());
  }

  ngOnChanges(): void {
    void this.show();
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
    const view = this.shown()?.instance;

    return view?.takesInput?.() ?? !!view?.canLeave;
  }

  async canLeave(): Promise<boolean> {
    return (await this.shown()?.instance?.canLeave?.()) ?? true;
  }

  private async show(): Promise<void> {
    try {
      this.view.set(await this.latest.run(() => this.read()));
    } catch (error) {
      if (!(error instanceof CoreSilentError)) {
        throw error;
      }
    }
  }

  private async read(): Promise<FormatView> {
    const course = this.course();
    const sections = this.sections();
    const component = this.isInsideFormat
      ? undefined
      : await CoreCourseFormatDelegate.getComponent(course);
    if (!component) {
      return {};
    }
    await CoreCourseHelper.addHandlerDataForModules(sections, course.id, { forCoursePage: true });

    return {
      component,
      data: {
        course,
        sections,
        initialSectionId: this.initialSectionId(),
        initialSectionNumber: this.initialSectionNumber(),
        moduleId: this.moduleId(),
        coreCourseFormatComponent: this,
      },
    };
  }
}
