import { ChangeDetectionStrategy, Component, computed, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

import { CoreActivityTitleComponent } from '@/course/module/activity-title';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreSitePluginsContentHost } from '../content/content-host';
import { CoreSitePluginsModuleIndexComponent } from './module-index';

/** The page of an activity that a plug-in shows. */
@Component({
  selector: 'page-core-site-plugins-module-index',
  templateUrl: './module-index-page.html',
  imports: [
    CoreActivityTitleComponent,
    CoreCollapsibleTitleDirective,
    CoreFormatTextComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreSitePluginsModuleIndexComponent,
    IonContent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSitePluginsModuleIndexPage extends CoreSitePluginsContentHost {
  private readonly index = viewChild(CoreSitePluginsModuleIndexComponent);
  readonly content = computed(() => this.index()?.content());
  readonly ptrEnabled = computed(() => !!this.index()?.ptrEnabled());

  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  private readonly givenModule = CoreNavigator.getRouteParam<CoreCourseModuleData>('module');
  private readonly givenTitle = CoreNavigator.getRouteParam('title');

  /** A copied address brings only the ids. */
  protected readonly module = pageContent({
    read: async (options) =>
      this.givenModule ?? CoreCourse.getModule(this.cmId, this.courseId, options),
  });
  protected readonly title = computed(() =>
    (this.givenTitle ?? (this.module.value() ?? this.givenModule)?.name ?? '').trim(),
  );
}
