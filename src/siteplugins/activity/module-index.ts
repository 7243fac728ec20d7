import {
  ChangeDetectionStrategy,
  Component,
  computed,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseModuleInfoComponent } from '@/course/module/module-info';
import { CoreCourseModuleNavigationComponent } from '@/course/module/module-navigation';
import { openModuleSummary } from '@/course/module/open-summary';
import { COURSE_CONTENTS_PAGE } from '@/course/module/resource-base';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreContextMenuComponent } from '@/ui/context-menu/context-menu';
import { CoreContextMenuItemDirective } from '@/ui/context-menu/context-menu-item';
import { CoreNavBarButtonsComponent } from '@/ui/navbar-buttons/navbar-buttons';
import { CoreSitePluginsContentHost } from '../content/content-host';
import { CoreSitePluginsMissingComponent } from '../content/missing';
import {
  type CoreSitePluginsContentLoaded,
  CoreSitePluginsPluginContentComponent,
} from '../content/plugin-content';
import { isPulledToRefresh } from '../handler';
import { CoreSitePlugins } from '../siteplugins';

/** An activity that a plug-in shows, with what all activities have around them. */
@Component({
  selector: 'core-site-plugins-module-index',
  templateUrl: './module-index.html',
  styleUrl: '../../course/module/module-page.scss',
  imports: [
    CoreCollapsibleFooterDirective,
    CoreContextMenuComponent,
    CoreContextMenuItemDirective,
    CoreCourseModuleInfoComponent,
    CoreCourseModuleNavigationComponent,
    CoreNavBarButtonsComponent,
    CoreSitePluginsMissingComponent,
    CoreSitePluginsPluginContentComponent,
    IonButton,
    IonIcon,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class]': 'handler()?.plugin?.component' },
})
export class CoreSitePluginsModuleIndexComponent extends CoreSitePluginsContentHost {
  readonly module = input.required<CoreCourseModuleData>();
  readonly courseId = input.required<number>();
  readonly pageTitle = input<string>();

  readonly content = viewChild(CoreSitePluginsPluginContentComponent);
  readonly ptrEnabled = computed(() => isPulledToRefresh(this.handler()));

  protected readonly isInCourseContents = !!inject(COURSE_CONTENTS_PAGE, { optional: true });
  protected readonly handler = CoreSitePlugins.follow<'CoreCourseModuleDelegate'>(
    ({ plugin, handlerSchema }) =>
      handlerSchema.delegate === 'CoreCourseModuleDelegate' &&
      plugin.addon === this.module().modname,
  );
  private readonly cmId = computed(() => this.module().id);
  protected readonly args = computed(() => ({ courseid: this.courseId(), cmid: this.cmId() }));
  protected readonly preSets = computed(() => ({ componentId: this.cmId() }));
  protected readonly data = computed(() => ({ module: this.module(), courseId: this.courseId() }));
  protected readonly isResource = computed(
    () => !CoreUtils.isFalseOrZero(this.handler()?.handlerSchema.isresource),
  );
  protected readonly showsInfo = signal(false);

  private readonly siteId = CoreSites.getCurrentSiteId();

  doRefresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    return this.refresh(refresher);
  }

  async openModuleSummary(): Promise<void> {
    const { plugin, handlerSchema: schema } = this.handler() ?? {};
    const isOn = (flag: unknown) => !CoreUtils.isFalseOrZero(flag);
    const isRefreshWanted = await openModuleSummary({
      module: this.module(),
      courseId: this.courseId(),
      description: this.module().description,
      component: plugin?.component,
      displayOptions: {
        displayOpenInBrowser: isOn(schema?.displayopeninbrowser),
        displayDescription: isOn(schema?.displaydescription),
        displayRefresh: isOn(schema?.displayrefresh),
        displayPrefetch: isOn(schema?.displayprefetch),
        displaySize: isOn(schema?.displaysize),
        displayBlog: false,
        displayGrades: CoreUtils.isTrueOrOne(schema?.displaygrades),
      },
    });
    if (isRefreshWanted && this.content()?.dataLoaded()) {
      await this.content()?.refreshContent(true);
    }
  }

  protected async contentLoaded({ success, content }: CoreSitePluginsContentLoaded): Promise<void> {
    this.showsInfo.set(!content.includes('<core-course-module-info'));
    if (success) {
      const { id, section: sectionId } = this.module();
      this.checkCompletion();
      await CoreCourse.storeModuleViewed(this.courseId(), id, { sectionId, siteId: this.siteId });
    }
  }

  /** Nobody here knows which of a plug-in's calls completes its activity. */
  protected checkCompletion(): void {
    void CoreCourse.checkModuleCompletion(this.courseId(), this.module().completiondata);
  }
}
