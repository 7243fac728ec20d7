import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseModuleComponent } from '@/course/module/module-item';
import { CoreCourse } from '@/services/course/course';
import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { sectionContentIsModule } from '@/services/course/sections';
import { CoreSiteHome } from '@/services/course/site-home';
import { CoreBlockComponentBase } from '@/services/delegates/blocks/block-component-base';
import { CoreCourseModulePrefetchDelegate } from '@/services/delegates/courses/course-module-prefetch-delegate';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';

/** What the site offers beside its home page: the general section of the home's course. */
@Component({
  selector: 'addon-block-sitemainmenu',
  template: `
    <div class="core-block-header">
      <h2>{{ 'addon.block_sitemainmenu.pluginname' | translate }}</h2>
    </div>
    <core-loading [hideUntil]="loaded" [fullscreen]="false">
      @if (failure.reason(); as reason) {
        <core-load-error [message]="reason" (tryAgain)="load()" />
      }
      <div class="entries">
        @if (mainMenuBlock?.summary; as summary) {
          <core-format-text
            [text]="summary"
            component="AddonBlockSiteMainMenu"
            [componentId]="siteHomeId"
          />
        }
        @for (module of modules; track module.id) {
          <core-course-module [module]="module" [section]="mainMenuBlock" />
        }
      </div>
    </core-loading>
  `,
  styles: `
    .entries {
      display: grid;
      gap: var(--space-3);
      margin-block-start: var(--space-2);
    }
  `,
  imports: [
    CoreCourseModuleComponent,
    CoreFormatTextComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonBlockSiteMainMenuComponent extends CoreBlockComponentBase {
  mainMenuBlock?: CoreCourseSectionData;
  modules: CoreCourseModuleData[] = [];

  protected override fetchContentDefaultError = Translate.instant(
    'addon.block_sitemainmenu.errorloadingmenu',
  );

  private readonly site = CoreSites.getRequiredCurrentSite();
  protected readonly siteHomeId = this.site.getSiteHomeId();

  constructor() {
    super('AddonBlockSiteMainMenuComponent');
  }

  override async invalidateContent(): Promise<void> {
    const { siteHomeId, site, mainMenuBlock } = this;
    await Promise.all([
      CoreCourse.invalidateSections(siteHomeId, site.id),
      CoreSiteHome.invalidateNewsForum(siteHomeId, site.id),
      mainMenuBlock &&
        CoreCourseModulePrefetchDelegate.invalidateModules(
          CoreCourse.getSectionsModules([mainMenuBlock]),
          siteHomeId,
        ),
    ]);
  }

  protected override get tellsFailure(): boolean {
    return !this.mainMenuBlock;
  }

  protected override async fetchContent(): Promise<void> {
    const { siteHomeId, site } = this;
    const sections = await CoreCourse.getSections(siteHomeId, { siteId: site.id });
    const section = sections.find(({ section: number }) => number === 0);
    const frontPage = site.getStoredConfig('frontpageloggedin');
    if (!section || !frontPage) {
      return;
    }

    await CoreCourseHelper.addHandlerDataForModules([section], siteHomeId, { forCoursePage: true });
    // The home page shows the news itself.
    const news = CoreSiteHome.getFrontPageItems(frontPage).includes('NEWS_ITEMS')
      ? await CoreUtils.ignoreErrors(CoreSiteHome.getNewsForum(siteHomeId, site.id))
      : undefined;
    this.mainMenuBlock = section;
    this.modules = section.contents
      .filter(sectionContentIsModule)
      .filter(({ modname, instance }) => modname !== 'forum' || instance !== news?.id);
  }
}
