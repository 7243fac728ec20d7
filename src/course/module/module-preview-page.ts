import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { CoreSitePluginsState } from '@/services/delegates/site-plugins';
import { CoreEvents, listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreCollapsibleTitleDirective } from '@/ui/collapsible/collapsible-title';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLinkDirective } from '@/ui/link/link';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreCollapsibleFooterDirective } from '@/ui/collapsible/collapsible-footer';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreCoursePageLoad } from '@/ui/page-content/page-load';
import { CoreActivityTitleComponent } from './activity-title';
import { CoreCourseModuleInfoComponent } from './module-info';
import { CoreCourseModuleNavigationComponent } from './module-navigation';
import { openModuleSummary } from './open-summary';
import { CoreCourseUnsupportedModuleComponent } from './unsupported-module';

/** How long people may go on marking before the page reads what that has changed. */
const SETTLE = 10_000;

/** What is known of an activity that can't be opened here, and the way to it on the site. */
@Component({
  selector: 'page-core-course-module-preview',
  templateUrl: './module-preview-page.html',
  styleUrl: './module-page.scss',
  imports: [
    CoreActivityTitleComponent,
    CoreBackButton,
    CoreCollapsibleTitleDirective,
    CoreCourseModuleInfoComponent,
    CoreCourseModuleNavigationComponent,
    CoreCollapsibleFooterDirective,
    CoreCourseUnsupportedModuleComponent,
    CoreFormatTextComponent,
    CoreLinkDirective,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    CoreNoticeComponent,
    IonIcon,
    IonRefresher,
    IonRefresherContent,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreCourseModulePreviewPage extends CoreCoursePageLoad {
  readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  module = CoreNavigator.getRouteParam<CoreCourseModuleData>('module');
  unsupported = false;
  showManualCompletion = false;
  readonly displayOpenInBrowser =
    CoreSites.getCurrentSite()?.shouldDisplayInformativeLinks() ?? false;

  private readonly path = CoreNavigator.getCurrentPath();

  protected readonly completionChanged = CoreUtils.debounce(() => void this.refresh(), SETTLE);

  constructor() {
    super();
    listen(CoreEvents.SITE_PLUGINS_LOADED, () => void this.loadAgain());
  }

  protected async openSummary(): Promise<void> {
    const { module, courseId } = this;
    const isChanged = await openModuleSummary({
      module: module!,
      courseId,
      description: module!.description,
      component: module!.modname,
      displayOptions: { displayDescription: false, displayBlog: false },
    });
    if (isChanged && this.loaded) {
      await this.startAnew();
    }
  }

  protected async fetchContent(refresh = false): Promise<void> {
    const { courseId } = this;
    const module = (!refresh && this.module) || (await this.readModule());
    await CoreCourseHelper.loadModuleOfflineCompletion(courseId, module);
    const { modname } = module;
    await CoreCourseModuleDelegate.readyFor(modname);
    module.handlerData = await CoreCourseModuleDelegate.getModuleDataFor(modname, module, courseId);
    this.unsupported = !CoreCourseModuleDelegate.getHandlerName(modname);
    this.showManualCompletion = await CoreCourseModuleDelegate.manualCompletionAlwaysShown(module);
    this.module = module;

    // The plug-in for it has started meanwhile.
    const isKnown = !this.unsupported && CoreSitePluginsState.moduleHandlers.has(modname);
    if (isKnown && module.uservisible !== false && CoreNavigator.isCurrent(this.path)) {
      module.handlerData.action?.(new Event('click'), module, courseId, { replace: true });
    }
  }

  protected async invalidateContent(): Promise<void> {
    await Promise.all([
      CoreCourse.invalidateModule(this.cmId),
      CoreCourse.invalidateSections(this.courseId),
    ]);
  }

  /** Of modules that the person may not use yet, sites tell only among the contents of the course. */
  private async readModule(): Promise<CoreCourseModuleData> {
    const { cmId, courseId } = this;
    try {
      return await CoreCourse.getModule(cmId, courseId);
    } catch (error) {
      const sections = await CoreCourse.getSections(courseId);
      const module = CoreCourse.getSectionsModules(sections).find(({ id }) => id === cmId);
      if (!module) {
        throw error;
      }

      return module;
    }
  }
}
