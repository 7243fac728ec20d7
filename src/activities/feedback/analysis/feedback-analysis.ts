import { ChangeDetectionStrategy, Component, input } from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreGroups } from '@/services/course/groups';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { pageContent } from '@/ui/page-content/page-content';
import { CorePageContentComponent } from '@/ui/page-content/page-content-component';
import { CoreShownChoice } from '@/ui/page-content/shown-choice';
import type {
  AddonModFeedbackAccessInformation,
  AddonModFeedbackRecord,
} from '../feedback.contract';
import { ADDON_MOD_FEEDBACK_PAGE_NAME, AddonModFeedback } from '../feedback-service';
import { AddonModFeedbackAnalysedItemComponent } from './analysed-item';

/** What people of a group have answered, and the way to who has and who hasn't. */
@Component({
  selector: 'addon-mod-feedback-analysis',
  templateUrl: './feedback-analysis.html',
  styles: `
    :host {
      --row-inset: 0;
      display: block;
      padding-block: var(--space-4);
    }
    addon-mod-feedback-analysed-item {
      margin-block-start: var(--space-8);
    }
  `,
  imports: [
    AddonModFeedbackAnalysedItemComponent,
    CoreGroupSelectorComponent,
    CorePageContentComponent,
    IonBadge,
    IonItem,
    IonLabel,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModFeedbackAnalysisComponent {
  readonly feedback = input.required<AddonModFeedbackRecord>();
  readonly access = input.required<AddonModFeedbackAccessInformation>();

  protected readonly group: CoreShownChoice<number | undefined> = new CoreShownChoice(
    () => this.content.value()?.group,
  );
  readonly content = pageContent({
    read: async (options) => {
      const [feedback, wanted] = [this.feedback(), this.group.value()];
      const { coursemodule } = feedback;
      const groupInfo = await CoreGroups.getActivityGroupInfo(coursemodule, true, options.siteId);
      const group = CoreGroups.validateGroupId(wanted, groupInfo);
      const analysis = await AddonModFeedback.getAnalysis(feedback, group, options);

      return { ...analysis, groupInfo, group };
    },
    isLive: () => true,
    rereadOn: [ACTIVITY_WORK_CHANGED],
  });

  protected async setGroup(group?: number): Promise<void> {
    await this.group.choose(group, () => this.content.load());
  }

  protected openAttempts(): Promise<void> {
    return this.openPage('attempts');
  }

  protected openNonRespondents(): Promise<void> {
    return this.openPage('nonrespondents');
  }

  private async openPage(page: string): Promise<void> {
    const { course, coursemodule } = this.feedback();
    const path = `${ADDON_MOD_FEEDBACK_PAGE_NAME}/${course}/${coursemodule}/${page}`;
    const { group } = this.content.value()!;
    await CoreNavigator.navigateToSitePath(path, { params: { group } });
  }
}
