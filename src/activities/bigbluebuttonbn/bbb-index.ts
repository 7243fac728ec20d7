import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreApp } from '@/services/navigation/app';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import type { AddonModBBBMeetingInfo, AddonModBBBRecord } from './bbb.contract';
import { AddonModBBB } from './bbb-service';
import { AddonModBBBRecordingsComponent } from './recordings-list';
import { type AddonModBBBRecording, readRecordings } from './recordings';

/** Meetings take place in another window. People may stay there, but the room has changed by then. */
const MOST_AWAY_MS = 10_000;

/** A virtual classroom: whether it has begun, the way in, and what was recorded. */
@Component({
  selector: 'addon-mod-bbb-index',
  templateUrl: './bbb-index.html',
  styleUrl: './bbb-index.scss',
  imports: [
    AddonModBBBRecordingsComponent,
    CoreCourseActivityComponent,
    CoreFormatDatePipe,
    CoreGroupSelectorComponent,
    CoreNoticeComponent,
    IonButton,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModBBBIndexComponent extends CoreCourseResourceComponentBase {
  readonly provider = AddonModBBB;

  bbb?: AddonModBBBRecord;
  meetingInfo?: AddonModBBBMeetingInfo;
  /** Absent where there are none to show, or they can't be had. */
  recordings?: AddonModBBBRecording[];
  groupInfo?: CoreGroupInfo;
  groupId = 0;

  private shownGroupId = 0;
  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly latest = new CoreLatest();

  override get description(): string | undefined {
    return this.bbb?.intro;
  }

  get showRoom(): boolean {
    return !!this.meetingInfo && (this.meetingInfo.features?.showroom ?? true);
  }

  get showRecordings(): boolean {
    return !!this.meetingInfo && (this.meetingInfo.features?.showrecordings ?? true);
  }

  /** Others come and go meanwhile. */
  override ionViewDidEnter(): void {
    void this.comeBack();
  }

  async groupChanged(groupId = 0): Promise<void> {
    this.groupId = groupId;
    await this.startAnew();
    if (this.groupId === groupId) {
      // When its room can't be had, the former one stays.
      this.groupId = this.shownGroupId;
    }
  }

  async joinRoom(): Promise<void> {
    const { componentId, groupId, siteId } = this;
    await CoreDomUtils.showOperationModals('core.loading', true, async () => {
      const url = await AddonModBBB.getJoinUrl(componentId, groupId, siteId);
      await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
      await CoreApp.waitForResume(MOST_AWAY_MS);
    });
    await this.updateMeetingInfo();
  }

  async endMeeting(): Promise<void> {
    const isSure = CoreDomUtils.showConfirm(
      Translate.instant('addon.mod_bigbluebuttonbn.end_session_confirm'),
      Translate.instant('addon.mod_bigbluebuttonbn.end_session_confirm_title'),
      Translate.instant('core.yes'),
    );
    if (!(await CoreUtils.promiseWorks(isSure))) {
      return;
    }
    const { bbb, groupId, siteId } = this;
    await CoreDomUtils.showOperationModals('core.loading', true, () =>
      AddonModBBB.endMeeting(bbb!.id, groupId, siteId),
    );
    await this.updateMeetingInfo();
  }

  protected async fetchContent(): Promise<void> {
    // Who chooses another group doesn't want the answer for the former one.
    const content = await this.latest.run(() => this.readRoom());
    Object.assign(this, content);
    this.shownGroupId = content.groupId;
    this.dataRetrieved.emit(content.bbb);
  }

  protected override async logActivity(): Promise<void> {
    const { siteId } = this;
    await CoreUtils.ignoreErrors(AddonModBBB.logView(this.bbb!.id, this.courseId(), siteId));
    this.analyticsLogEvent('mod_bigbluebuttonbn_view_bigbluebuttonbn');
  }

  private async readRoom() {
    const { componentId, siteId, groupId: wantedGroupId } = this;
    const bbb = await AddonModBBB.getBBB(componentId, { siteId });
    const groupInfo = await CoreGroups.getActivityGroupInfo(componentId, false, siteId);
    if (groupInfo.separateGroups && !groupInfo.groups.length) {
      throw new CoreError(Translate.instant('addon.mod_bigbluebuttonbn.view_nojoin'));
    }
    const groupId = CoreGroups.validateGroupId(wantedGroupId, groupInfo);
    const options = { siteId, readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST };
    const meetingInfo = await AddonModBBB.getMeetingInfo(bbb, groupId, options);
    if (isFull(meetingInfo)) {
      meetingInfo.statusmessage = Translate.instant('addon.mod_bigbluebuttonbn.userlimitreached');
    }
    // Whoever wants to meet the others can do without.
    const recordings =
      (meetingInfo.features?.showrecordings ?? true)
        ? await CoreUtils.ignoreErrors(AddonModBBB.getRecordings(bbb, groupId, { siteId }))
        : undefined;

    return {
      ...{ bbb, groupInfo, groupId, meetingInfo },
      recordings: recordings && readRecordings(recordings),
    };
  }

  private async updateMeetingInfo(): Promise<void> {
    const { componentId, siteId } = this;
    await CoreUtils.ignoreErrors(AddonModBBB.invalidateContent(componentId, undefined, siteId));
    await this.loadAgain();
  }
}

function isFull({
  statusrunning,
  userlimit,
  participantcount = 0,
  moderatorcount = 0,
}: AddonModBBBMeetingInfo): boolean {
  return statusrunning && userlimit > 0 && participantcount + moderatorcount >= userlimit;
}
