import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreUtils } from '@/services/util/utils';
import { CoreItemComponent } from '@/ui/list/item';
import { itemPage } from '@/ui/list/item-page';
import { type CorePageReadOptions, pageContent } from '@/ui/page-content/page-content';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { isWritten, readSubmission } from '../shown-workshop';
import { AddonModWorkshop } from '../workshop-service';
import { AddonModWorkshopAssessmentStrategyComponent } from './assessment-form';
import { AddonModWorkshopEvaluationComponent } from './evaluation';
import { AddonModWorkshopTeacherFeedbackComponent } from './teacher-feedback';

/** What somebody has said about a submission. Teachers decide here how much it counts, and what the reviewer gets for it. */
@Component({
  selector: 'page-addon-mod-workshop-assessment-page',
  templateUrl: './assessment-page.html',
  styleUrls: ['../submission/submission-page.scss', './assessment-page.scss'],
  imports: [
    AddonModWorkshopAssessmentStrategyComponent,
    AddonModWorkshopEvaluationComponent,
    AddonModWorkshopTeacherFeedbackComponent,
    CoreItemComponent,
    CoreUserAvatarComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopAssessmentPage implements CorePageWithInput {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;

  protected readonly content = pageContent({
    read: (options) => this.read(options),
    expire: (siteId) => AddonModWorkshop.invalidateContent(this.cmId, this.courseId, siteId),
    isLive: () => true,
    rereadOn: [ACTIVITY_WORK_CHANGED],
    seen: async ({ workshop }) => this.logView(workshop.id, workshop.name),
  });
  protected readonly page = itemPage(this.content);

  /** Whether the person decides about the assessment. */
  protected readonly evaluating = computed(() => {
    const { canallocate, canoverridegrades } = this.content.value()?.workshop.access ?? {};

    return !!(canallocate || canoverridegrades);
  });
  /** The numbers that are known, with the keys of their names. */
  protected readonly grades = computed(() => {
    const { workshop, assessment } = this.content.value()!;
    const { grade, gradinggrade, gradinggradeover, weight } = assessment;
    const outOf = (name: string, value: number | undefined, max: number, isReplaced = false) => ({
      name: `addon.mod_workshop.${name}`,
      value:
        value === undefined
          ? ''
          : Translate.instant('addon.mod_workshop.gradeoutof', {
              $a: { grade: CoreUtils.formatFloat(value), max },
            }),
      isReplaced,
    });
    const isReplaced = gradinggradeover !== undefined;

    return [
      outOf('givengrade', grade, workshop.grade),
      outOf('gradinggradecalculated', gradinggrade, workshop.gradinggrade, isReplaced),
      outOf('gradinggradeover', gradinggradeover, workshop.gradinggrade),
      {
        name: 'addon.mod_workshop.assessmentweight',
        value: weight > 1 ? String(weight) : '',
        isReplaced: false,
      },
    ].filter(({ value }) => value);
  });

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly submissionId = CoreNavigator.getRouteNumberParam('submissionId') ?? 0;
  private readonly assessmentId = CoreNavigator.getRouteNumberParam('assessmentId') ?? 0;
  private readonly evaluationForm = viewChild(AddonModWorkshopEvaluationComponent);

  async canLeave(): Promise<boolean> {
    return (await this.evaluationForm()?.canLeave()) ?? true;
  }

  protected async saveEvaluation(): Promise<void> {
    if (await this.evaluationForm()?.saveEvaluation()) {
      await CoreNavigator.leavePage(this.element);
    }
  }

  private async read(options: CorePageReadOptions) {
    const { workshop, submission } = await readSubmission(this.cmId, this.submissionId, options);
    const assessment = submission.assessments.find(({ id }) => id === this.assessmentId);
    if (!assessment) {
      throw new CoreError(Translate.instant('addon.mod_workshop.assessmentgone'));
    }
    const { reviewerid, reviewerfullname, reviewerpictureurl } = assessment;

    return {
      workshop,
      submission,
      assessment,
      isWritten: isWritten(assessment),
      reviewer: {
        id: reviewerid,
        fullname: reviewerfullname,
        profileimageurl: reviewerpictureurl,
      },
    };
  }

  private logView(id: number, name: string): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_workshop_get_assessment',
      name,
      data: { id, assessmentid: this.assessmentId, category: 'workshop' },
      url: `/mod/workshop/assessment.php?asid=${this.assessmentId}`,
    });
  }
}
