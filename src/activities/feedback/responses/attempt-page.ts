import { ChangeDetectionStrategy, Component, computed } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { TranslatePipe } from '@ngx-translate/core';

import { Translate } from '@/services/lang/translate';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreRefreshComponent } from '@/ui/page-content/refresh';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreSwipeNavigationDirective } from '@/ui/swipe-navigation/swipe-navigation';
import { AddonModFeedback } from '../feedback-service';
import { AddonModFeedbackAttemptsSource } from './people-source';

/** What somebody has answered. Swiping leads to the next response. */
@Component({
  selector: 'page-addon-mod-feedback-attempt',
  templateUrl: './attempt-page.html',
  styles: `
    .reading-width {
      padding: var(--space-4);
    }
    .date {
      margin: 0;
      color: var(--text-quiet);
      font-size: var(--text-small);
    }
    dl {
      margin: 0;
    }
    dt {
      margin-block-start: var(--space-6);
      font-weight: var(--weight-strong);

      > core-format-text {
        display: inline;
      }
    }
    dd {
      margin: var(--space-1) 0 0;
      overflow-wrap: anywhere;
      white-space: pre-line;
    }
    .none {
      color: var(--text-quiet);
    }
  `,
  imports: [
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CorePageContentComponent,
    CorePageHeaderComponent,
    CoreRefreshComponent,
    CoreSwipeNavigationDirective,
    IonContent,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModFeedbackAttemptPage {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  private readonly attemptId = CoreNavigator.getRouteNumberParam('attemptId') ?? 0;

  protected readonly content = pageContent({
    read: async (options) => {
      const feedback = await AddonModFeedback.getFeedback(this.cmId, options);
      const response = await AddonModFeedback.getResponse(feedback, this.attemptId, options);

      return { feedback, response };
    },
    expire: (siteId) => AddonModFeedback.invalidateContent(this.cmId, this.courseId, siteId),
  });
  protected readonly title = computed(() => {
    const { response } = this.content.value() ?? {};
    const text = 'addon.mod_feedback.response';

    return (
      response && (response.user?.fullname ?? Translate.instant(text, { $a: response.number }))
    );
  });
  protected readonly list = new CoreBesideList(
    CoreItemsSourcesTracker.getOrCreateSource(AddonModFeedbackAttemptsSource, [
      this.courseId,
      this.cmId,
    ]),
  );
}
