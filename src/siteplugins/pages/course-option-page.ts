import { ChangeDetectionStrategy, Component, computed, viewChild } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';

import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { CoreSitePluginsContentHost } from '../content/content-host';
import { CoreSitePluginsMissingComponent } from '../content/missing';
import { CoreSitePluginsPluginContentComponent } from '../content/plugin-content';
import { isPulledToRefresh, titleOf } from '../handler';
import { CoreSitePlugins } from '../siteplugins';

/** A tab that a plug-in adds to courses. */
@Component({
  selector: 'core-site-plugins-course-option',
  template: `
    <ion-content>
      <ion-refresher slot="fixed" [coreRefresh]="this" />
      @if (handler(); as handler) {
        <core-site-plugins-plugin-content
          class="module-page reading-width"
          [class]="handler.plugin.component"
          [component]="handler.plugin.component"
          [method]="handler.handlerSchema.method ?? ''"
          [args]="args"
          [initResult]="handler.initResult"
          [pageTitle]="titleOf(handler)"
        />
      } @else {
        <core-site-plugins-missing />
      }
    </ion-content>
  `,
  styleUrl: '../../course/module/module-page.scss',
  imports: [
    CoreRefreshComponent,
    CoreSitePluginsMissingComponent,
    CoreSitePluginsPluginContentComponent,
    IonContent,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreSitePluginsCourseOptionPage extends CoreSitePluginsContentHost {
  readonly content = viewChild(CoreSitePluginsPluginContentComponent);
  readonly ptrEnabled = computed(() => isPulledToRefresh(this.handler()));

  private readonly handlerName = CoreNavigator.getRouteParam('handlerUniqueName');
  protected readonly handler = CoreSitePlugins.follow(({ name }) => name === this.handlerName);
  protected readonly args = { courseid: CoreNavigator.getRouteNumberParam('courseId') };
  protected readonly titleOf = titleOf;
}
