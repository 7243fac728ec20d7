import {
  ChangeDetectionStrategy,
  Component,
  computed,
  ElementRef,
  inject,
  viewChild,
} from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonList } from '@ionic/angular/ion-list';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { siteIdOf } from '@/services/sync/item-ids';
import { CoreUtils } from '@/services/util/utils';
import { CoreItemComponent } from '@/ui/list/item';
import { itemPage } from '@/ui/list/item-page';
import { pageContent } from '@/ui/page-content/page-content';
import { AddonModWorkshopAssessmentComponent } from '../assessment/assessment';
import { AddonModWorkshopAssessmentStrategyComponent } from '../assessment/assessment-form';
import { AddonModWorkshopEvaluationComponent } from '../assessment/evaluation';
import { AddonModWorkshopTeacherFeedbackComponent } from '../assessment/teacher-feedback';
import { ownAssessment, readSubmission } from '../shown-workshop';
import { ADDON_MOD_WORKSHOP_PAGE_NAME, AddonModWorkshop } from '../workshop-service';
import { AddonModWorkshopSync, SUBMISSION } from '../workshop-sync';
import { AddonModWorkshopSubmissionComponent } from './submission';

type PageForm = AddonModWorkshopAssessmentStrategyComponent | AddonModWorkshopEvaluationComponent;

/** A submission with all that was said about it. Who has to assess it does so here, and teachers evaluate it. */
@Component({
  selector: 'page-addon-mod-workshop-submission',
  templateUrl: './submission-page.html',
  styleUrl: './submission-page.scss',
  imports: [
    AddonModWorkshopAssessmentComponent,
    AddonModWorkshopAssessmentStrategyComponent,
    AddonModWorkshopEvaluationComponent,
    AddonModWorkshopSubmissionComponent,
    AddonModWorkshopTeacherFeedbackComponent,
    CoreItemComponent,
    IonButton,
    IonIcon,
    IonList,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModWorkshopSubmissionPage implements CorePageWithInput {
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;

  protected readonly content = pageContent({
    read: (options) => readSubmission(this.cmId, this.submissionId, options),
    expire: (siteId) => AddonModWorkshop.invalidateContent(this.cmId, this.courseId, siteId),
    isLive: () => true,
    rereadOn: [ACTIVITY_WORK_CHANGED],
    seen: async ({ submission }, siteId) => {
      if (submission.id) {
        this.logView(submission.id, submission.title);
        await AddonModWorkshop.logSubmissionView(submission.id, this.courseId, siteId);
      }
    },
  });
  protected readonly page = itemPage(this.content);

  /** What the person may do with it, and what they have to say about it. */
  protected readonly own = computed(() => {
    const { workshop, submission } = this.content.value()!;
    const { access, userId } = workshop;
    const assessment = ownAssessment(submission, workshop);
    const grade = assessment?.gradinggradeover ?? assessment?.gradinggrade;
    const canChange =
      submission.authorid === userId && access.cansubmit && access.modifyingsubmissionallowed;

    return {
      canEdit: canChange,
      // Whoever was too late to delete it can still take that back.
      canDelete: canChange || !!submission.deleted,
      assessment,
      grade: grade !== undefined && {
        grade: CoreUtils.formatFloat(grade),
        max: workshop.gradinggrade,
      },
      canAssess: !!assessment && access.assessingallowed,
      canEvaluate: !!submission.id && (access.canoverridegrades || access.canpublishsubmissions),
    };
  });
  protected readonly assessments = computed(() =>
    this.content
      .value()!
      .submission.assessments.filter((assessment) => assessment !== this.own().assessment),
  );

  protected readonly assessmentForm = viewChild(AddonModWorkshopAssessmentStrategyComponent);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly submissionId = CoreNavigator.getRouteNumberParam('submissionId') ?? 0;
  private readonly evaluationForm = viewChild(AddonModWorkshopEvaluationComponent);

  async canLeave(): Promise<boolean> {
    await this.assessmentForm()?.canLeave();
    await this.evaluationForm()?.canLeave();

    return true;
  }

  protected async saveAssessment(): Promise<void> {
    const form = this.assessmentForm();
    if (await form?.saveAssessment()) {
      await this.leave(form!, this.evaluationForm());
    }
  }

  protected async saveEvaluation(): Promise<void> {
    const form = this.evaluationForm();
    if (await form?.saveEvaluation()) {
      await this.leave(form!, this.assessmentForm());
    }
  }

  protected async editSubmission(): Promise<void> {
    const path = `${this.courseId}/${this.cmId}/${this.submissionId}/edit`;
    await CoreNavigator.navigateToSitePath(`${ADDON_MOD_WORKSHOP_PAGE_NAME}/${path}`);
  }

  protected async deleteSubmission(): Promise<void> {
    const { workshop, submission } = this.content.value()!;
    const { id, title, content, timemodified, unsent } = submission;
    const isSure = CoreDomUtils.showDeleteConfirm('addon.mod_workshop.submissiondeleteconfirm');
    if (!(await CoreUtils.promiseWorks(isSure))) {
      return;
    }
    const { siteId } = this.content;
    if (unsent && !siteIdOf(unsent.id)) {
      const written = { work: SUBMISSION, entry: unsent };
      await AddonModWorkshopSync.discard(workshop.id, written, siteId, true);
      await CoreNavigator.leavePage(this.element);
      return;
    }
    const base = { workshopid: workshop.id, timemodified, editid: crypto.randomUUID() };
    const text = unsent?.data ?? { ...base, title, content, hasSameFiles: true };
    const data = { ...text, isDeleted: true, wasChanged: !!unsent };
    const toSave = { id: String(id), instance: workshop.id, siteId, data, files: unsent?.files };
    if ((await AddonModWorkshopSync.save(SUBMISSION, toSave))?.state === 'sent') {
      await CoreNavigator.leavePage(this.element);
    }
  }

  protected async undoDeleteSubmission(): Promise<void> {
    const { workshop, submission } = this.content.value()!;
    const { siteId } = this.content;
    const { id, files, data } = submission.unsent!;
    if (data.wasChanged) {
      const { isDeleted: _, wasChanged: __, ...change } = data;
      const toSave = { id, instance: workshop.id, siteId, data: change, files };
      await AddonModWorkshopSync.save(SUBMISSION, toSave);
    } else {
      const deletion = { work: SUBMISSION, entry: submission.unsent! };
      await AddonModWorkshopSync.discard(workshop.id, deletion, siteId);
    }
  }

  /** Goes back after one form was saved, unless something in the other one would be lost. */
  private async leave(saved: PageForm, other?: PageForm): Promise<void> {
    await (other?.hasDataChanged() ? saved.start() : CoreNavigator.leavePage(this.element));
  }

  private logView(id: number, name: string): void {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_workshop_view_submission',
      name,
      data: { id, category: 'workshop' },
      url: `/mod/workshop/submission.php?cmid=${this.cmId}&id=${id}`,
    });
  }
}
