import {
  ChangeDetectionStrategy,
  Component,
  computed,
  input,
  OnChanges,
  viewChild,
} from '@angular/core';

import type { CoreCourseRecord } from '@/services/course/course.contract';
import type { CoreCourseSectionData } from '@/services/course/course-data';
import {
  CoreCourseFormatDelegate,
  type CoreCourseFormatView,
} from '@/services/delegates/courses/course-format-delegate';
import { CoreSitePluginsContentHost } from '../content/content-host';
import { CoreSitePluginsPluginContentComponent } from '../content/plugin-content';
import type { CoreSitePluginsHandler } from '../handler';
import { CoreSitePlugins } from '../siteplugins';

/** The contents of a course, as a plug-in lays them out. */
@Component({
  selector: 'core-site-plugins-course-format',
  template: `
    @if (handler?.handlerSchema?.method; as method) {
      <core-site-plugins-plugin-content
        [component]="handler!.plugin.component"
        [method]="method"
        [args]="{ courseid: course().id }"
        [initResult]="handler!.initResult"
        [data]="data()"
      />
    }
  `,
  imports: [CoreSitePluginsPluginContentComponent],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[class]': 'handler?.plugin?.component', style: 'display: block' },
})
export class CoreSitePluginsCourseFormatComponent
  extends CoreSitePluginsContentHost
  implements CoreCourseFormatView, OnChanges
{
  readonly course = input.required<CoreCourseRecord>();
  readonly sections = input<CoreCourseSectionData[]>([]);
  readonly initialSectionId = input<number>();
  readonly initialSectionNumber = input<number>();
  readonly moduleId = input<number>();
  readonly coreCourseFormatComponent = input<unknown>();

  protected handler?: CoreSitePluginsHandler;
  protected readonly data = computed(() => ({
    course: this.course(),
    sections: this.sections(),
    initialSectionId: this.initialSectionId(),
    initialSectionNumber: this.initialSectionNumber(),
    moduleId: this.moduleId(),
    coreCourseFormatComponent: this.coreCourseFormatComponent(),
  }));

  readonly content = viewChild(CoreSitePluginsPluginContentComponent);
  /** The page of the course is what people pull. */
  readonly ptrEnabled = () => false;

  ngOnChanges(): void {
    this.handler ??= CoreSitePlugins.getSitePluginHandler(
      CoreCourseFormatDelegate.getHandlerName(this.course().format ?? ''),
    );
  }

  async doRefresh(
    _refresher?: HTMLIonRefresherElement,
    _done?: () => void,
    showSpinner = false,
  ): Promise<void> {
    await this.content()?.refreshContent(showSpinner);
  }
}
