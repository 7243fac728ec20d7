import { ChangeDetectionStrategy, Component, ElementRef, inject } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourse } from '@/services/course/course';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSearchSiteSearchComponent } from '@/social/search/components/site-search';
import { CoreSearchResultsSource } from '@/social/search/results-source';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { AddonModForum } from '../../forum-service';
import type { AddonModForumRecord } from '../../forum.contract';

/** Searches a forum, or all forums of a course. */
@Component({
  selector: 'page-addon-mod-forum-search',
  template: `
    <core-page-header>
      @if (forum) {
        <core-format-text [text]="forum.name" />
      } @else {
        {{ 'addon.block_searchforums.pluginname' | translate }}
      }
    </core-page-header>
    <ion-content>
      <core-search-site-search
        class="reading-width"
        [source]="resultsSource"
        [searchArea]="searchAreaId"
        [showCourse]="false"
        [ready]="ready"
      />
    </ion-content>
  `,
  imports: [
    CoreFormatTextComponent,
    CorePageHeaderComponent,
    CoreSearchSiteSearchComponent,
    IonContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModForumSearchPage {
  forum?: AddonModForumRecord;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly courseId = CoreNavigator.getRouteNumberParam('courseId');
  private readonly forumId = CoreNavigator.getRouteNumberParam('forumId');
  protected readonly searchAreaId = ['AddonModForumSearch', this.courseId, this.forumId]
    .filter((part) => part !== undefined)
    .join('-');
  protected readonly resultsSource = new CoreSearchResultsSource('', {});
  protected readonly ready = this.setFilters();

  private async setFilters(): Promise<void> {
    try {
      const courseIds = [CoreNavigator.getRequiredRouteNumberParam('courseId')];
      if (!this.forumId) {
        this.resultsSource.setFilters({
          courseIds,
          searchAreaIds: ['mod_forum-activity', 'mod_forum-post'],
        });
        return;
      }
      this.forum = await AddonModForum.getForumById(this.forumId);
      const { contextid } = await CoreCourse.getModule(this.forum.cmid, courseIds[0]);
      this.resultsSource.setFilters({
        courseIds,
        searchAreaIds: ['mod_forum-post'],
        ...(contextid && { contextIds: [contextid] }),
      });
    } catch (error) {
      await CoreNavigator.untilInSight(this.element);
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
    }
  }
}
