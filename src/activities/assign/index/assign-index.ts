import { ChangeDetectionStrategy, Component, computed, signal, viewChild } from '@angular/core';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonNote } from '@ionic/angular/ion-note';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseActivityComponentBase } from '@/course/module/activity-base';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreToasts } from '@/services/dialogs/toasts';
import { CoreNavigator } from '@/services/navigation/navigator';
import type {
  CoreSitesCommonWSOptions,
  CoreSitesReadingStrategy,
} from '@/services/sites/read-options';
import { readTime } from '@/services/time/site-clock';
import { CoreTimeHelper } from '@/services/time/time-helper';
import { CoreUtils } from '@/services/util/utils';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import type { AddonModAssignRecord, AddonModAssignSummary } from '../assign.contract';
import { ADDON_MOD_ASSIGN_PAGE_NAME, AddonModAssign } from '../assign-service';
import { AddonModAssignSync } from '../assign-sync';
import type { AssignFilter } from '../grading/participants-source';
import { AddonModAssignSubmissionComponent } from '../submission/submission';

interface ShownAssignment {
  assign: AddonModAssignRecord;
  /** What those who grade see, of this group. */
  groupId: number;
  groupInfo?: CoreGroupInfo;
  summary?: AddonModAssignSummary;
  /** How long people can still hand in; empty where nothing ends. */
  timeRemaining?: string;
}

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
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModAssignIndexComponent extends CoreCourseActivityComponentBase<ShownAssignment> {
  readonly syncService = AddonModAssignSync;

  /** The group whose work is counted. */
  protected readonly groupId = signal(0);
  protected readonly counts = computed(() => {
    const { assign, summary } = this.content() ?? {};

    return summary ? countsOf(assign!, summary) : [];
  });
  private readonly submission = viewChild(AddonModAssignSubmissionComponent);

  override get hasNewerWork(): boolean {
    return !!this.submission()?.hasNewerOnSite();
  }

  protected async chooseGroup(groupId = 0): Promise<void> {
    this.groupId.set(groupId);
    await this.loadAgain();
    const shown = this.content()!.groupId;
    if (this.groupId() === groupId && shown !== groupId) {
      // The counts are still those of the former one.
      this.groupId.set(shown);
      void CoreToasts.show({ message: 'core.listneedsconnection', translateMessage: true });
    }
  }

  protected async openList(filter: AssignFilter): Promise<void> {
    const path = `${ADDON_MOD_ASSIGN_PAGE_NAME}/${this.courseId()}/${this.componentId}/submission`;
    await CoreNavigator.navigateToSitePath(path, { params: { filter, groupId: this.groupId() } });
  }

  protected async fetchContent(
    refresh = false,
    readingStrategy?: CoreSitesReadingStrategy,
  ): Promise<ShownAssignment> {
    const options = { siteId: this.siteId, readingStrategy };
    // The work shown below needs it. Asked for now, it costs no second wait for a silent site.
    void readTime(this.siteId);
    const assign = await AddonModAssign.getAssignment(this.componentId, options);
    if (!assign.cangrade && refresh) {
      await this.submission()?.content.reread();
    }
    const shown = assign.cangrade
      ? await this.readSummary(assign, options)
      : { assign, groupId: 0 };
    this.dataRetrieved.emit(assign);

    return shown;
  }

  private async readSummary(
    assign: AddonModAssignRecord,
    options: CoreSitesCommonWSOptions,
  ): Promise<ShownAssignment> {
    const wanted = this.groupId();
    const groupInfo = await CoreUtils.ignoreErrors(
      CoreGroups.getActivityGroupInfo(assign.cmid, false),
    );
    const groupId = groupInfo ? CoreGroups.validateGroupId(wanted, groupInfo) : wanted;
    const status = await AddonModAssign.getSubmissionStatus(assign, { ...options, groupId });
    const left = assign.duedate - (await readTime(this.siteId));
    if (this.groupId() === wanted) {
      this.groupId.set(groupId);
    }

    return {
      assign,
      groupId,
      groupInfo,
      summary: status.gradingsummary,
      timeRemaining: left > 0 ? CoreTimeHelper.formatTime(left) : '',
    };
  }
}

/** How many have got how far, each with the list of who they are. */
function countsOf(
  { submissiondrafts }: AddonModAssignRecord,
  summary: AddonModAssignSummary,
): { filter: AssignFilter; icon: string; text: string; count: number }[] {
  const count = (filter: AssignFilter, icon: string, text: string, number: number) => ({
    filter,
    icon,
    text: `addon.mod_assign.${text}`,
    count: number,
  });

  return [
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
