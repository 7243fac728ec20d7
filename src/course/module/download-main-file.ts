import { Directive, input, NgModule } from '@angular/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import type { CoreDownloadableFile } from '@/services/files/filepool';
import type { OpenFileAction } from '@/services/util/utils';

/** Opens the main file of a module at a tap, after a download if need be. */
@Directive({
  selector: '[core-course-download-module-main-file]',
  host: { '(click)': 'open($event)' },
})
export class CoreCourseDownloadModuleMainFileDirective {
  readonly module = input<CoreCourseModuleData>();
  /** Enough when there is no record. */
  readonly moduleId = input<number | string>();
  readonly courseId = input<number | string>();
  /** The owner of the file; the module when there is no id. */
  readonly component = input('');
  readonly componentId = input<number | string>();
  readonly files = input<CoreDownloadableFile[]>();
  readonly options = input<{ iOSOpenFileAction?: OpenFileAction }>({});

  /** Read once. */
  private foundModule?: CoreCourseModuleData;

  protected async open(event: Event): Promise<void> {
    if (!this.module() && !this.moduleId()) {
      return;
    }
    event.preventDefault();
    event.stopPropagation();

    try {
      await CoreLoadings.showErrand(() => this.openMainFile());
    } catch (error) {
      void CoreDomUtils.showErrorModalDefault(error, 'core.errordownloading', true);
    }
  }

  private async openMainFile(): Promise<void> {
    const courseId = Number(this.courseId()) || undefined;
    const module = this.module() ?? (await this.findModule(courseId));
    if (module) {
      await CoreCourseHelper.downloadModuleAndOpenFile(
        module,
        courseId ?? module.course,
        this.component(),
        Number(this.componentId()) || module.id,
        this.files(),
        undefined,
        this.options(),
      );
    }
  }

  private async findModule(courseId?: number): Promise<CoreCourseModuleData | undefined> {
    const id = Number(this.moduleId());
    if (id) {
      this.foundModule ??= await CoreCourse.getModule(id, courseId);
    }

    return this.foundModule;
  }
}

/** For the markup of site plug-ins. */
@NgModule({
  imports: [CoreCourseDownloadModuleMainFileDirective],
  exports: [CoreCourseDownloadModuleMainFileDirective],
})
export class CoreCourseDirectivesModule {}
