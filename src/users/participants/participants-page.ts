import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUser } from '@/services/user/user';
import type { CoreUserParticipant } from '@/services/user/user.contract';
import { CoreKeyboard } from '@/services/util/keyboard';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CoreTimeAgoPipe } from '@/ui/pipes/time-ago';
import { CoreSearchBoxComponent } from '@/ui/search-box/search-box';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserParticipantsSource } from './participants-source';

/** The people of a course. What opens for each of them is up to the routes below this page. */
@Component({
  selector: 'page-core-user-participants',
  templateUrl: './participants-page.html',
  styleUrl: './participants-page.scss',
  imports: [
    CoreFormatTextComponent,
    CoreListComponent,
    CoreListItemDirective,
    CoreSearchBoxComponent,
    CoreTimeAgoPipe,
    CoreUserAvatarComponent,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class CoreUserParticipantsPage extends CoreListPage<
  CoreUserParticipant,
  CoreUserParticipantsSource
> {
  protected readonly canSearch = CoreUser.canSearchParticipantsInSite();

  private readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  private readonly moduleId = CoreNavigator.getRouteNumberParam('cmId');

  protected async search(query?: string): Promise<void> {
    CoreKeyboard.close();
    this.list.setSource(this.getSource(query));
    await this.tryAgain();
  }

  protected getSource(query?: string): CoreUserParticipantsSource {
    return CoreItemsSourcesTracker.getOrCreateSource(CoreUserParticipantsSource, [
      this.courseId,
      query,
      this.moduleId,
    ]);
  }

  protected override async logView(): Promise<void> {
    await CoreUtils.ignoreErrors(CoreUser.logParticipantsView(this.courseId));
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_user_view_user_list',
      name: Translate.instant('core.user.participants'),
      data: { courseid: this.courseId, category: 'user' },
      url: `/user/index.php?id=${this.courseId}`,
    });
  }
}
