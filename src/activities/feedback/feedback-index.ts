import {
  ChangeDetectionStrategy,
  Component,
  effect,
  signal,
  viewChild,
  viewChildren,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { listen } from '@/services/events/events';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreTabComponent } from '@/ui/tabs/tab';
import { CoreTabsComponent } from '@/ui/tabs/tabs';
import { AddonModFeedbackAnalysisComponent } from './analysis/feedback-analysis';
import type {
  AddonModFeedbackAccessInformation,
  AddonModFeedbackRecord,
} from './feedback.contract';
import {
  ADDON_MOD_FEEDBACK_FORM_SUBMITTED,
  ADDON_MOD_FEEDBACK_PAGE_NAME,
  AddonModFeedback,
  AddonModFeedbackIndexTabName,
} from './feedback-service';
import { AddonModFeedbackSync } from './feedback-sync';
import { readResponse } from './response-state';

/** A feedback: the way to its questions, and for those who may see it what all have answered. */
@Component({
  selector: 'addon-mod-feedback-index',
  templateUrl: './feedback-index.html',
  styleUrl: './feedback-index.scss',
  imports: [
    AddonModFeedbackAnalysisComponent,
    CoreCourseActivityComponent,
    CoreNoticeComponent,
    CoreTabComponent,
    CoreTabsComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModFeedbackIndexComponent extends CoreCourseActivityComponentBase {
  readonly syncService = AddonModFeedbackSync;

  feedback?: AddonModFeedbackRecord;
  access?: AddonModFeedbackAccessInformation;
  /** The page on which the person goes on; absent before they have begun. */
  goPage?: number;

  protected readonly analysisTab = AddonModFeedbackIndexTabName.ANALYSIS;
  /** What somebody wants to see who comes by a link, or from the questions. It may not be there yet. */
  private readonly wantedTab = signal(CoreNavigator.getRouteParam('tab'));
  private readonly tabs = viewChild(CoreTabsComponent);
  private readonly offeredTabs = viewChildren(CoreTabComponent);

  constructor() {
    super();
    effect(() => {
      const wanted = this.wantedTab();
      if (wanted && this.offeredTabs().some((tab) => tab.id() === wanted)) {
        this.tabs()?.selectTab(wanted);
        this.wantedTab.set(undefined);
      }
    });
    listen(
      ADDON_MOD_FEEDBACK_FORM_SUBMITTED,
      ({ feedbackId, tab }) => {
        if (feedbackId === this.feedback?.id) {
          this.wantedTab.set(tab);
        }
      },
      this.siteId,
    );
  }

  /** Whether people can look at the questions without answering them. */
  get canPreview(): boolean {
    return !!(this.access?.canedititems || this.access?.canviewreports);
  }

  get canAnswer(): boolean {
    const { access } = this;

    return (
      !!(access?.cancomplete && access.cansubmit && access.isopen) &&
      !access.isempty &&
      !this.hasOffline
    );
  }

  /** Opens the questions, where the person was or from the start. */
  async gotoAnswerQuestions(preview = false): Promise<void> {
    const path = `${ADDON_MOD_FEEDBACK_PAGE_NAME}/${this.courseId()}/${this.componentId}/form`;
    const params = { title: this.feedback?.name, preview: preview || undefined, fromIndex: true };
    await CoreNavigator.navigateToSitePath(path, { params, siteId: this.siteId });
  }

  protected async fetchContent(): Promise<void> {
    const options = { siteId: this.siteId };
    const feedback = await AddonModFeedback.getFeedback(this.componentId, options);
    const access = await AddonModFeedback.getFeedbackAccessInformation(feedback, options);
    this.hasOffline = false;
    this.goPage = undefined;
    if (access.cansubmit && !access.isempty) {
      const items = await AddonModFeedback.getItems(feedback, options);
      const { responseid, completed, page } = await readResponse(feedback, items, options);
      // Who may answer once has done so, although the site doesn't know yet.
      this.hasOffline = !!completed && !feedback.multiplesubmit;
      this.goPage = responseid && !completed ? page : undefined;
    }
    this.feedback = feedback;
    this.access = access;
  }
}
