import { ChangeDetectionStrategy, Component } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { interval } from 'rxjs';

import { CoreCourseActivityComponent } from '@/course/module/activity';
import { CoreCourseResourceComponentBase } from '@/course/module/resource-base';
import { CoreNetwork } from '@/platform/network';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreApp } from '@/services/navigation/app';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUtils } from '@/services/util/utils';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreShownChoice } from '@/ui/page-content/shown-choice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import type { AddonModBBBMeetingInfo, AddonModBBBRecord } from './bbb.contract';
import { AddonModBBB } from './bbb-service';
import { AddonModBBBRecordingsComponent } from './recordings-list';
import { type AddonModBBBRecording, readRecordings } from './recordings';

/** Meetings take place in another window. People may stay there, but the room has changed by then. */
const MOST_AWAY_MS = 10_000;

/** How often the site is asked while people wait for the others. */
const LOOK_MS = 10_000;

/** What the screen shows of a classroom. */
interface ShownClassroom {
  bbb: AddonModBBBRecord;
  groupInfo: CoreGroupInfo;
  groupId: number;
  meetingInfo: AddonModBBBMeetingInfo;
  showRoom: boolean;
  showRecordings: boolean;
  /** Absent where there are none to show, or they can't be had. */
  recordings?: AddonModBBBRecording[];
}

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
export class AddonModBBBIndexComponent extends CoreCourseResourceComponentBase<ShownClassroom> {
  readonly provider = AddonModBBB;

  protected readonly group: CoreShownChoice<number> = new CoreShownChoice(
    () => this.content()?.groupId,
    () => 0,
  );

  private readonly siteId = CoreSites.getCurrentSiteId();
  private isAway = false;

  constructor() {
    super();
    interval(LOOK_MS)
      .pipe(takeUntilDestroyed())
      .subscribe(() => this.lookWhetherItOpens());
  }

  override get description(): string | undefined {
    return this.content()?.bbb.intro;
  }

  /** Others come and go meanwhile. */
  override ionViewDidEnter(): void {
    if (this.isAway) {
      this.isAway = false;
      void this.comeBack();
    }
  }

  override ionViewWillLeave(): void {
    this.isAway = true;
  }

  /** Some can go in before it opens for everybody. */
  protected opensLater({ openingtime = 0 }: AddonModBBBMeetingInfo): boolean {
    return openingtime > CoreTimeUtils.timestamp();
  }

  async groupChanged(groupId = 0): Promise<void> {
    await this.group.choose(groupId, () => this.startAnew());
  }

  async joinRoom(): Promise<void> {
    const { componentId, siteId } = this;
    try {
      await CoreLoadings.showErrand(async () => {
        const url = await AddonModBBB.getJoinUrl(componentId, this.group.value(), siteId);
        await CoreUtils.openInBrowser(url, { showBrowserWarning: false });
        await CoreApp.waitForResume(MOST_AWAY_MS);
      });
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
    }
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
    const { bbb, groupId } = this.content()!;
    await CoreDomUtils.showOperationModals('core.loading', true, () =>
      AddonModBBB.endMeeting(bbb.id, groupId, this.siteId),
    );
    await this.updateMeetingInfo();
  }

  protected async fetchContent(
    _refresh?: boolean,
    readingStrategy = CoreSitesReadingStrategy.SERVER_FIRST,
  ): Promise<ShownClassroom> {
    const content = await this.readRoom(this.group.value(), readingStrategy);
    this.dataRetrieved.emit(content.bbb);

    return content;
  }

  protected override async logActivity(): Promise<void> {
    const { id } = this.content()!.bbb;
    await CoreUtils.ignoreErrors(AddonModBBB.logView(id, this.courseId(), this.siteId));
    this.analyticsLogEvent('mod_bigbluebuttonbn_view_bigbluebuttonbn');
  }

  private async readRoom(
    wantedGroupId: number,
    readingStrategy: CoreSitesReadingStrategy,
  ): Promise<ShownClassroom> {
    const { componentId, siteId } = this;
    const [bbb, groupInfo] = await Promise.all([
      AddonModBBB.getBBB(componentId, { siteId }),
      CoreGroups.getActivityGroupInfo(componentId, false, siteId),
    ]);
    if (groupInfo.separateGroups && !groupInfo.groups.length) {
      throw new CoreError(Translate.instant('addon.mod_bigbluebuttonbn.view_nojoin'));
    }
    const groupId = CoreGroups.validateGroupId(wantedGroupId, groupInfo);
    const options = { siteId, readingStrategy };
    const meetingInfo = await AddonModBBB.getMeetingInfo(bbb, groupId, options);
    if (isFull(meetingInfo)) {
      meetingInfo.statusmessage = Translate.instant('addon.mod_bigbluebuttonbn.userlimitreached');
    }
    const { showroom: showRoom = true, showrecordings: showRecordings = true } =
      meetingInfo.features ?? {};
    // Whoever wants to meet the others can do without.
    const recordings = showRecordings
      ? await CoreUtils.ignoreErrors(AddonModBBB.getRecordings(bbb, groupId, { siteId }))
      : undefined;

    return {
      ...{ bbb, groupInfo, groupId, meetingInfo, showRoom, showRecordings },
      recordings: recordings && readRecordings(recordings),
    };
  }

  /** Whoever waits until the meeting begins, or until there is room, needn't do anything. */
  private lookWhetherItOpens(): void {
    const { canjoin, statusrunning } = this.content()?.meetingInfo ?? {};
    const isOpen = canjoin && statusrunning;
    if (!isOpen && !this.isAway && CoreNetwork.isOnline() && !document.hidden) {
      void this.loadAgain();
    }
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
