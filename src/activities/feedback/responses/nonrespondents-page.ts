import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreListItemsComponent } from '@/ui/list/list-items';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import type { AddonModFeedbackNonRespondent } from '../feedback.contract';
import { AddonModFeedbackNonRespondentsSource } from './people-source';

/** Those who haven't answered a feedback, and whether they have begun. */
@Component({
  selector: 'page-addon-mod-feedback-nonrespondents',
  templateUrl: './nonrespondents-page.html',
  styles: `
    .area {
      padding-block-start: var(--space-4);
    }
    h2 {
      margin: var(--space-4);
    }
  `,
  imports: [
    CoreGroupSelectorComponent,
    CoreListItemsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    IonBadge,
    IonContent,
    IonItem,
    IonLabel,
    IonRefresher,
    IonRefresherContent,
    TranslatePipe,
  ],
  // Its lists change in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModFeedbackNonRespondentsPage extends CoreListPage<
  AddonModFeedbackNonRespondent,
  AddonModFeedbackNonRespondentsSource
> {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  private readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;

  protected getSource(): AddonModFeedbackNonRespondentsSource {
    const source = CoreItemsSourcesTracker.getOrCreateSource(AddonModFeedbackNonRespondentsSource, [
      this.courseId,
      this.cmId,
    ]);
    source.choice.group ??= CoreNavigator.getRouteNumberParam('group');

    return source;
  }

  protected override async logView(): Promise<void> {
    const { id, name } = this.source.activity!;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'mod_feedback_get_non_respondents',
      name,
      data: { feedbackid: id, category: 'feedback' },
      url: `/mod/feedback/show_nonrespondents.php?id=${this.cmId}&courseid=${this.courseId}`,
    });
  }
}
