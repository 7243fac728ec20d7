import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNotSentComponent } from '@/ui/not-sent/not-sent';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { AddonModWorkshopTaskComponent } from '../phases/task';
import {
  gradeOf,
  isWritten,
  ownAssessment,
  ownSubmission,
  readWorkshop,
  type ShownAssessment,
  type ShownSubmission,
  type ShownWorkshop,
} from '../shown-workshop';
import {
  type AddonModWorkshopParticipant,
  type AddonModWorkshopTask,
  WORKSHOP_PHASES,
} from '../workshop.contract';
import { ADDON_MOD_WORKSHOP_PAGE_NAME } from '../workshop-service';
import { AddonModWorkshopSync } from '../workshop-sync';

/** How many people a list shows at first. */
const PAGE = 50;

/** A workshop: where it stands, and what the person has to do now. */
@Component({
  selector: 'addon-mod-workshop-index',
  templateUrl: './workshop-index.html',
  styleUrl: './workshop-index.scss',
  imports: [
    AddonModWorkshopTaskComponent,
    CoreCourseActivityComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreGroupSelectorComponent,
    CoreNotSentComponent,
    CoreUserAvatarComponent,
    IonButton,
    IonItem,
    IonLabel,
    IonList,
    IonNote,
    NgTemplateOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModWorkshopIndexComponent extends CoreCourseActivityComponentBase {
  readonly syncService = AddonModWorkshopSync;

  workshop?: ShownWorkshop;

  protected own?: ShownSubmission;
  protected phase?: { title: string; number: number; end: number; tasks: AddonModWorkshopTask[] };
  /** What people should know in this phase. */
  protected instructions = '';
  protected toAssess: (ShownSubmission & {
    isAssessed: boolean;
    unsentAssessment: ShownAssessment['unsent'];
  })[] = [];
  protected published: ShownSubmission[] = [];
  protected grades: { name: string; grade: string; max: number }[] = [];
  protected groupInfo?: CoreGroupInfo;
  protected groupId = 0;
  protected shownPeople = PAGE;

  /** Somebody may come back from the page on which they have written. */
  override ionViewDidEnter(): void {
    if (this.loaded) {
      void this.loadAgain();
    }
  }

  protected get canSubmit(): boolean {
    const { cansubmit, creatingsubmissionallowed } = this.workshop!.access;

    return !this.own && cansubmit && creatingsubmissionallowed;
  }

  protected get isAssessing(): boolean {
    return this.workshop!.phase <= WORKSHOP_PHASES.assessment;
  }

  protected get people(): AddonModWorkshopParticipant[] {
    const { groupId } = this;

    return (this.workshop?.participants ?? [])
      .filter(({ groups }) => !groupId || groups.includes(groupId))
      .sort((one, other) => Number(!one.submissionid) - Number(!other.submissionid));
  }

  protected get hasGrades(): boolean {
    return this.people.some(({ grade }) => grade !== undefined);
  }

  protected readonly formatGrade = (grade?: number) => CoreUtils.formatFloat(grade) || '–';

  protected async open(path: number | string): Promise<void> {
    await CoreNavigator.navigateToSitePath(
      `${ADDON_MOD_WORKSHOP_PAGE_NAME}/${this.courseId()}/${this.componentId}/${path}`,
    );
  }

  protected async runTask({ code, link }: AddonModWorkshopTask): Promise<void> {
    const next = this.toAssess.find(({ isAssessed }) => !isAssessed) ?? this.toAssess[0];
    if (code === 'submit') {
      await this.openOwn();
    } else if (code === 'assess' && next) {
      await this.open(next.id);
    } else if (link) {
      await CoreUtils.openInBrowser(link);
    }
  }

  protected canRun({ code, link }: AddonModWorkshopTask): boolean {
    return (
      !!link ||
      (code === 'submit' && (!!this.own || this.canSubmit)) ||
      (code === 'assess' && this.toAssess.length > 0)
    );
  }

  protected async showPhases(): Promise<void> {
    const { phases, phase: workshopPhase } = this.workshop!;
    const { AddonModWorkshopPhaseInfoModalComponent } = await import('../phases/phase-info-modal');
    const wantsToSubmit = await CoreModals.openModal<true>({
      component: AddonModWorkshopPhaseInfoModalComponent,
      componentProps: {
        ...{ phases, workshopPhase },
        showSubmit: !!this.own || this.canSubmit,
        externalUrl: this.module().url,
      },
    });
    if (wantsToSubmit) {
      await this.openOwn();
    } else if (phases.some(({ actions }) => actions.length)) {
      // The phase may be another one by now.
      await this.refresh();
    }
  }

  /** Others move it on all the time, so what is stored serves only until the site has answered. */
  protected override readonly isStoredFirst = true;

  protected async fetchContent(
    _refresh?: boolean,
    readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST,
  ): Promise<void> {
    const { siteId } = this;
    const workshop = await readWorkshop(this.componentId, { siteId, readingStrategy });
    if (workshop.participants) {
      this.groupInfo = await CoreUtils.ignoreErrors(
        CoreGroups.getActivityGroupInfo(this.componentId, true, this.siteId),
      );
      this.groupId = this.groupInfo
        ? CoreGroups.validateGroupId(this.groupId, this.groupInfo)
        : this.groupId;
    }
    this.show(workshop);
    this.dataRetrieved.emit(workshop);
  }

  private show(workshop: ShownWorkshop): void {
    const { setup, submission, assessment, closed } = WORKSHOP_PHASES;
    const { phases, phase: code, submissions, userId } = workshop;
    this.workshop = workshop;
    this.own = ownSubmission(workshop);
    this.toAssess = submissions.flatMap((each) => {
      const own = ownAssessment(each, workshop);

      return own ? [{ ...each, isAssessed: isWritten(own), unsentAssessment: own.unsent }] : [];
    });
    this.published =
      code === closed && !workshop.participants
        ? submissions.filter(({ published, authorid }) => published && authorid !== userId)
        : [];
    const current = phases.find((phase) => phase.code === code);
    this.phase = current && {
      title: current.title,
      number: phases.indexOf(current) + 1,
      end:
        { [submission]: workshop.submissionend, [assessment]: workshop.assessmentend }[code] ?? 0,
      tasks: current.tasks.map((task) => this.withUnsent(task)),
    };
    this.instructions =
      {
        [setup]: '',
        [submission]: workshop.instructauthors,
        [assessment]: workshop.instructreviewers,
        [closed]: workshop.conclusion,
      }[code] ?? '';
    this.grades = [
      { name: 'submissiongrade', grade: this.own && gradeOf(this.own), max: workshop.grade },
      { name: 'gradinggrade', grade: workshop.ownassessmentgrade, max: workshop.gradinggrade },
    ].flatMap(({ grade, ...others }) =>
      code === closed && grade !== undefined
        ? [{ ...others, grade: CoreUtils.formatFloat(grade) }]
        : [],
    );
  }

  /** The site doesn't know yet what was done here. */
  private withUnsent(task: AddonModWorkshopTask): AddonModWorkshopTask {
    const own = this.own?.unsent;
    const isDone =
      (task.code === 'submit' && own?.problem === null && !own.data.isDeleted) ||
      (task.code === 'assess' &&
        this.toAssess.every(
          ({ isAssessed, unsentAssessment }) => isAssessed && !unsentAssessment?.problem,
        ) &&
        this.toAssess.some(({ unsentAssessment }) => unsentAssessment));

    return isDone && task.completed === null ? { ...task, completed: 'unsent' } : task;
  }

  private async openOwn(): Promise<void> {
    if (this.own) {
      await this.open(this.own.id);
    } else if (this.canSubmit) {
      await this.open('0/edit');
    }
  }
}
