import { ChangeDetectionStrategy, Component, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreUtils } from '@/services/util/utils';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import type { AddonModAssignRecord, AddonModAssignSummary } from '../assign.contract';
import { ADDON_MOD_ASSIGN_PAGE_NAME, AddonModAssign, readTime } from '../assign-service';
import { AddonModAssignSync } from '../assign-sync';
import type { AssignFilter } from '../grading/participants-source';
import { AddonModAssignSubmissionComponent } from '../submission/submission';

/** An assignment: for students their own work, for those who grade a summary of what has come in. */
@Component({
  selector: 'addon-mod-assign-index',
  templateUrl: './assign-index.html',
  imports: [
    AddonModAssignSubmissionComponent,
    CoreCourseActivityComponent,
    CoreFilesComponent,
    CoreGroupSelectorComponent,
    IonIcon,
    IonItem,
    IonLabel,
    IonList,
    IonNote,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignIndexComponent extends CoreCourseActivityComponentBase {
  readonly syncService = AddonModAssignSync;

  assign?: AddonModAssignRecord;
  summary?: AddonModAssignSummary;

  protected groupInfo?: CoreGroupInfo;
  protected groupId = 0;
  protected timeRemaining = '';
  protected counts: { filter: AssignFilter; icon: string; text: string; count: number }[] = [];
  private readonly submission = viewChild(AddonModAssignSubmissionComponent);

  override get hasNewerWork(): boolean {
    return !!this.submission()?.hasNewerOnSite();
  }

  /** Somebody may come back from the page on which they have written. */
  override ionViewDidEnter(): void {
    if (this.loaded) {
      void this.loadAgain();
      void this.submission()?.content.reread();
    }
  }

  protected async chooseGroup(groupId = 0): Promise<void> {
    this.groupId = groupId;
    await this.loadAgain();
  }

  protected async openList(filter: AssignFilter): Promise<void> {
    const path = `${ADDON_MOD_ASSIGN_PAGE_NAME}/${this.courseId()}/${this.componentId}/submission`;
    await CoreNavigator.navigateToSitePath(path, { params: { filter, groupId: this.groupId } });
  }

  protected async fetchContent(refresh = false): Promise<void> {
    const assign = await AddonModAssign.getAssignment(this.componentId);
    if (assign.cangrade) {
      this.groupInfo = await CoreUtils.ignoreErrors(
        CoreGroups.getActivityGroupInfo(assign.cmid, false),
      );
      if (this.groupInfo) {
        this.groupId = CoreGroups.validateGroupId(this.groupId, this.groupInfo);
      }
      const { groupId } = this;
      const { gradingsummary } = await AddonModAssign.getSubmissionStatus(assign, { groupId });
      this.showSummary(assign, await readTime(this.siteId), gradingsummary);
    } else if (refresh) {
      await this.submission()?.content.reread();
    }
    this.assign = assign;
    this.dataRetrieved.emit(assign);
  }

  private showSummary(
    { duedate, submissiondrafts }: AddonModAssignRecord,
    now: number,
    summary?: AddonModAssignSummary,
  ): void {
    this.summary = summary;
    if (!summary) {
      return;
    }
    const left = duedate - now;
    this.timeRemaining = duedate && left > 0 ? CoreTimeHelper.formatTime(left) : '';
    const count = (filter: AssignFilter, icon: string, text: string, number: number) => ({
      filter,
      icon,
      text: `addon.mod_assign.${text}`,
      count: number,
    });
    this.counts = [
      count('', 'fas-users', 'numberofparticipants', summary.participantcount),
      ...(submissiondrafts
        ? [count('draft', 'fas-pen', 'numberofdraftsubmissions', summary.submissiondraftscount)]
        : []),
      ...(summary.submissionsenabled
        ? [
            count(
              'submitted',
              'fas-inbox',
              'numberofsubmittedassignments',
              summary.submissionssubmittedcount,
            ),
            count('needgrading', 'fas-check', 'needsgrading', summary.submissionsneedgradingcount),
          ]
        : []),
    ];
  }
}
