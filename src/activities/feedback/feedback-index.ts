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
import type { CoreSitesReadingStrategy } from '@/services/sites/read-options';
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

interface ShownFeedback {
  feedback: AddonModFeedbackRecord;
  access: AddonModFeedbackAccessInformation;
  /** The page on which the person goes on; absent before they have begun. */
  goPage?: number;
  /** Whether people can look at the questions without answering them. */
  canPreview: boolean;
  canAnswer: boolean;
  /** Whether the person has answered, and the site doesn't know it yet. */
  hasAnswered: boolean;
}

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
export class AddonModFeedbackIndexComponent extends CoreCourseActivityComponentBase<ShownFeedback> {
  readonly syncService = AddonModFeedbackSync;

  protected readonly analysisTab = AddonModFeedbackIndexTabName.ANALYSIS;
  /** What somebody wants to see who comes by a link, or from the questions. It may not be there yet. */
  private readonly wantedTab = signal(CoreNavigator.getRouteParam('tab'));
  private readonly tabs = viewChild(CoreTabsComponent);
  private readonly analysis = viewChild(AddonModFeedbackAnalysisComponent);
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
        if (feedbackId === this.module().instance) {
          this.wantedTab.set(tab);
        }
      },
      this.siteId,
    );
  }

  /** Opens the questions, where the person was or from the start. */
  async gotoAnswerQuestions(preview = false): Promise<void> {
    const path = `${ADDON_MOD_FEEDBACK_PAGE_NAME}/${this.courseId()}/${this.componentId}/form`;
    const params = {
      title: this.content()?.feedback.name,
      preview: preview || undefined,
      fromIndex: true,
    };
    await CoreNavigator.navigateToSitePath(path, { params, siteId: this.siteId });
  }

  protected async fetchContent(
    _refresh: boolean,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<ShownFeedback> {
    const { siteId, componentId: coursemodule } = this;
    const options = { siteId, readingStrategy };
    const [feedback, access] = await Promise.all([
      AddonModFeedback.getFeedback(coursemodule, options),
      AddonModFeedback.getFeedbackAccessInformation(
        { id: this.module().instance, coursemodule },
        options,
      ),
    ]);
    const { cancomplete, cansubmit, isopen, isempty, canedititems, canviewreports } = access;
    const { responseid, completed, page } =
      cansubmit && !isempty
        ? await readResponse(feedback, AddonModFeedback.getItems(feedback, options), options)
        : {};
    // Who may answer once has done so, although the site doesn't know yet.
    const hasAnswered = !!completed && !feedback.multiplesubmit;

    return {
      feedback,
      access,
      goPage: responseid && !completed ? page : undefined,
      canPreview: canedititems || canviewreports,
      canAnswer: cancomplete && cansubmit && isopen && !isempty && !hasAnswered,
      hasAnswered,
    };
  }

  protected override async refresh(refresher?: HTMLIonRefresherElement): Promise<void> {
    await super.refresh(refresher);
    await this.analysis()?.content.reread();
  }

  protected override async prepare({ hasAnswered }: ShownFeedback): Promise<void> {
    this.hasOffline = hasAnswered;
  }
}
