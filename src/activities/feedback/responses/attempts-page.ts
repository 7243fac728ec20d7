import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreListPage } from '@/ui/list/list-page';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreListComponent } from '@/ui/list/list';
import { CoreListItemDirective } from '@/ui/list/list-item';
import { CorePageHeaderComponent } from '@/ui/page-header/page-header';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import type { AddonModFeedbackResponse } from '../feedback.contract';
import { AddonModFeedbackAttemptsSource } from './people-source';

/** The completed responses to a feedback. */
@Component({
  selector: 'page-addon-mod-feedback-attempts',
  templateUrl: './attempts-page.html',
  imports: [
    CoreFormatDatePipe,
    CoreGroupSelectorComponent,
    CoreListComponent,
    CoreListItemDirective,
    CorePageHeaderComponent,
    CoreUserAvatarComponent,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  // Its lists change in place.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModFeedbackAttemptsPage extends CoreListPage<
  AddonModFeedbackResponse,
  AddonModFeedbackAttemptsSource
> {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  private readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;

  protected getSource(): AddonModFeedbackAttemptsSource {
    const source = CoreItemsSourcesTracker.getOrCreateSource(AddonModFeedbackAttemptsSource, [
      this.courseId,
      this.cmId,
    ]);
    source.choice.group ??= CoreNavigator.getRouteNumberParam('group');

    return source;
  }
}
