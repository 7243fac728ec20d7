import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  inject,
  input,
  OnInit,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';

/**
 * The ways to the activities before and after this one, in the order of the course. They stand where the page puts them, or
 * stay at its bottom: `<core-course-module-navigation collapsible-footer appearOnBottom [hidden]="!loaded" ... />`.
 */
@Component({
  selector: 'core-course-module-navigation',
  templateUrl: './module-navigation.html',
  styleUrl: '../../ui/swipe-navigation/neighbours.scss',
  imports: [CoreFormatTextComponent, IonIcon, TranslatePipe],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseModuleNavigationComponent implements OnInit {
  readonly courseId = input.required<number>();
  readonly currentModuleId = input.required<number>();

  protected previous?: CoreCourseModuleData;
  protected next?: CoreCourseModuleData;

  private readonly destroyRef = inject(DestroyRef);

  ngOnInit(): void {
    // First what is stored, which may have expired. Without an answer of the site, it stays.
    CoreCourse.getSectionsObservable(this.courseId())
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({ next: (sections) => this.findNeighbours(sections), error: () => {} });
  }

  /** Takes the place of this activity, so that the way back leads to where the person came from. */
  protected async open(module: CoreCourseModuleData): Promise<void> {
    await CoreCourseHelper.openModule(module, this.courseId(), {
      modNavOptions: { replace: true },
    });
  }

  private findNeighbours(sections: CoreCourseSectionData[]): void {
    const listed = sections.filter((section) => !CoreCourseHelper.isSectionStealth(section));
    const modules = CoreCourse.getSectionsModules(listed).filter(
      (module) =>
        module.visibleoncoursepage !== 0 &&
        CoreCourse.moduleHasView(module) &&
        CoreCourseHelper.canUserViewModule(module),
    );
    const index = modules.findIndex(({ id }) => id === this.currentModuleId());
    if (index >= 0) {
      this.previous = modules[index - 1];
      this.next = modules[index + 1];
    }
  }
}
