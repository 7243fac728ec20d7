import { ChangeDetectionStrategy, Component, input, OnInit } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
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

  async ngOnInit(): Promise<void> {
    const modules = await CoreUtils.ignoreErrors(this.getModules(), []);
    const index = modules.findIndex(({ id }) => id === this.currentModuleId());
    if (index >= 0) {
      this.previous = modules[index - 1];
      this.next = modules[index + 1];
    }
  }

  /** Takes the place of this activity, so that the way back leads to where the person came from. */
  protected async open(module: CoreCourseModuleData): Promise<void> {
    await CoreCourseHelper.openModule(module, this.courseId(), {
      modNavOptions: { replace: true },
    });
  }

  private async getModules(): Promise<CoreCourseModuleData[]> {
    const sections = await CoreCourse.getSections(this.courseId(), {
      readingStrategy: CoreSitesReadingStrategy.CACHE_FIRST,
    });
    const listed = sections.filter((section) => !CoreCourseHelper.isSectionStealth(section));

    return CoreCourse.getSectionsModules(listed).filter(
      (module) =>
        module.visibleoncoursepage !== 0 &&
        CoreCourse.moduleHasView(module) &&
        CoreCourseHelper.canUserViewModule(module),
    );
  }
}
