import {
  ChangeDetectionStrategy,
  Component,
  input,
  OnDestroy,
  OnInit,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreNetwork } from '@/platform/network';
import { inUiZone } from '@/platform/ui-zone';
import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreSilentError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { CoreTimeUtils } from '@/services/time/time-utils';
import { CoreUser } from '@/services/user/user';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreComments } from '@/social/comments/comments';
import { CoreCommentsComponent } from '@/social/comments/comments-summary';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreDurationPipe } from '@/ui/pipes/duration';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreTabComponent } from '@/ui/tabs/tab';
import { CoreTabsComponent } from '@/ui/tabs/tabs';
import { CoreTimerComponent } from '@/ui/timer/timer';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import type {
  AddonModAssignParticipant,
  AddonModAssignPlugin,
  AddonModAssignRecord,
  AddonModAssignStatus,
  AddonModAssignSubmission,
} from '../assign.contract';
import { AddonModAssign, hidesNames } from '../assign-service';
import { AddonModAssignSync, GRADE, SUBMISSION, type SubmissionWork } from '../assign-sync';
import { AddonModAssignGradeComponent } from '../grading/grade';
import { AddonModAssignContentComponent } from '../kinds/content';
import {
  AddonModAssignSubmissionDelegate,
  type AssignContents,
  isGiven,
  isSameContent,
} from '../kinds/kinds';
import { AddonModAssignActionsComponent } from './actions';
import {
  type AssignBadge,
  type AssignTiming,
  getGradingBadge,
  getPreviousSubmission,
  getStatusBadge,
  getUnsentGradeBadge,
  getTiming,
} from './state';

/** A kind with which nothing is handed in. */
const COMMENTS = 'comments';
/** Others of the team and teachers change it, too. */
const NEWEST = { readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST };

/** Somebody's work in an assignment: how far it is, what is in it, and the grade. */
@Component({
  selector: 'addon-mod-assign-submission',
  templateUrl: './submission.html',
  styleUrl: './submission.scss',
  imports: [
    AddonModAssignActionsComponent,
    AddonModAssignContentComponent,
    AddonModAssignGradeComponent,
    CoreCommentsComponent,
    CoreDurationPipe,
    CoreFormatDatePipe,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreTabComponent,
    CoreTabsComponent,
    CoreTimerComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    IonBadge,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignSubmissionComponent implements OnInit, OnDestroy {
  readonly courseId = input.required<number>();
  readonly moduleId = input.required<number>();
  /** Whose work to review; the person's own when absent. Where names are hidden, a number that tells nothing. */
  readonly submitId = input<number>();

  loaded = false;
  errorMessage?: string;
  assign?: AddonModAssignRecord;
  status!: AddonModAssignStatus;
  /** The person whose work is reviewed. */
  participant?: AddonModAssignParticipant;
  /** Whether this device has a grade for the person that the site doesn't have yet. */
  unsentGrade?: CoreOfflineEntry;
  /** What the person did with their own work, and the site doesn't have yet. */
  unsent?: CoreOfflineEntry<SubmissionWork>;

  protected userSubmission?: AddonModAssignSubmission;
  protected plugins: AddonModAssignPlugin[] = [];
  protected contents: AssignContents = {};
  /** Whether the contents are those of the last attempt, because the new one hasn't begun. */
  protected isFormer = false;
  /** What the site has, where it differs from what waits on this device because somebody else has changed it. */
  siteContents?: AssignContents;
  protected membersToSubmit: { id: number; fullname: string }[] = [];
  protected statusBadge?: AssignBadge;
  protected gradingBadge?: AssignBadge;
  protected timing?: AssignTiming;
  protected isTimeUp = false;
  protected selectedTab = 'submission';

  /** Older sites don't send them with the module. */
  protected readonly showDates =
    !CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('3.11');

  readonly siteId = CoreSites.getCurrentSiteId();
  private readonly latest = new CoreLatest();
  private readonly tabs = viewChild(CoreTabsComponent);
  private readonly gradeComponent = viewChild(AddonModAssignGradeComponent);
  private readonly network = CoreNetwork.onChange()
    .pipe(inUiZone)
    .subscribe(() => {
      if (CoreNetwork.isOnline() && this.errorMessage !== undefined) {
        void this.load();
      }
    });
  private readonly workChanges = CoreEvents.on(
    ACTIVITY_WORK_CHANGED,
    ({ modName, instance }) => {
      if (modName === 'assign' && instance === this.assign?.id) {
        void this.load();
      }
    },
    this.siteId,
  );

  async ngOnInit(): Promise<void> {
    await this.load();
    if (this.isReview && this.assign) {
      void AddonModAssignSync.syncUnsent(this.assign.id, this.siteId);
    }
  }

  ngOnDestroy(): void {
    this.network.unsubscribe();
    this.workChanges.off();
  }

  get isReview(): boolean {
    return this.submitId() !== undefined;
  }

  protected get attempt() {
    return this.status.lastattempt;
  }

  /** Those in which there is something; all where there is nothing at all. */
  protected get shownPlugins(): AddonModAssignPlugin[] {
    const given = this.plugins.filter(({ type }) => type !== COMMENTS);
    const full = given.filter(({ type }) => isGiven(this.contents[type]));

    return full.length ? full : given;
  }

  /** Whether people can talk about the work. Where names are hidden, comments would tell them. */
  protected get hasComments(): boolean {
    const { status = 'new' } = this.userSubmission ?? {};

    return (
      status !== 'new' &&
      this.plugins.some(({ type }) => type === COMMENTS) &&
      !(this.isReview && hidesNames(this.assign!)) &&
      CoreComments.areCommentsEnabledInSite()
    );
  }

  /** Whether the person has handed in the work of their team, and others still have to. */
  protected get waitsForTeam(): boolean {
    const members = this.attempt?.submissiongroupmemberswhoneedtosubmit ?? [];
    const userId = CoreSites.getRequiredCurrentSite().getUserId();

    return !this.isReview && members.length > 0 && !members.includes(userId);
  }

  protected get attempts(): string {
    const { maxattempts } = this.assign!;
    const total =
      maxattempts < 0 ? Translate.instant('addon.mod_assign.unlimitedattempts') : maxattempts;
    const current = (this.userSubmission?.attemptnumber ?? 0) + 1;

    return Translate.instant('addon.mod_assign.outof', { $a: { current, total } });
  }

  /** Reads everything again; what somebody is filling in stays. */
  async load(): Promise<void> {
    try {
      Object.assign(this, await this.latest.run(() => this.read()));
      this.errorMessage = undefined;
      await this.show();
    } catch (error) {
      if (error instanceof CoreSilentError) {
        return;
      }
      if (!this.assign) {
        this.errorMessage = CoreErrorHelper.getErrorMessageFromError(error) ?? '';
      }
    }
    this.loaded = true;
  }

  // For the page on which work is graded.

  /** Sends the grade. Answers whether there was something to send, and the site or this device has it now. */
  async submitGrade(): Promise<boolean> {
    if (await this.hasNewerWork()) {
      const isSure = CoreDomUtils.showConfirm(
        Translate.instant('addon.mod_assign.newerwork'),
        undefined,
        Translate.instant('core.save'),
        Translate.instant('addon.mod_assign.readnewerwork'),
      );
      if (!(await CoreUtils.promiseWorks(isSure))) {
        await this.load();
        this.tabs()?.selectTab('submission');
        return false;
      }
    }
    const isSaved = (await this.gradeComponent()?.submit()) ?? false;
    if (isSaved) {
      this.tabs()?.selectTab('submission');
    }

    return isSaved;
  }

  /** Whether the student has changed the work since it was read. */
  private async hasNewerWork(): Promise<boolean> {
    const read = AddonModAssign.getStatusOf(this.assign!, this.submitId()!, NEWEST);
    const newest = (await CoreUtils.ignoreErrors(read))?.lastattempt?.submission;

    return (newest?.timemodified ?? 0) > (this.userSubmission?.timemodified ?? 0);
  }

  /** Asks where a grade would be lost. */
  async canLeave(): Promise<boolean> {
    return (await this.gradeComponent()?.canLeave()) ?? true;
  }

  get canSaveGrades(): boolean {
    return !!this.gradeComponent()?.canSaveGrades;
  }

  protected tabSelected(id: string): void {
    this.selectedTab = id;
  }

  private async read() {
    const assign = await AddonModAssign.getAssignment(this.moduleId());
    const submitId = this.submitId();
    if (submitId === undefined) {
      const status = await AddonModAssign.getSubmissionStatus(assign, NEWEST);
      const unsent = await CoreOfflineSend.getEntry(SUBMISSION, this.siteId, String(assign.id));
      await AddonModAssignSubmissionDelegate.ready();
      return { assign, status, unsent, membersToSubmit: await this.readMembers(status) };
    }

    const gradeId = AddonModAssignSync.getGradeSyncId(assign.id, submitId);
    const [status, grade, participants] = await Promise.all([
      AddonModAssign.getStatusOf(assign, submitId, NEWEST),
      CoreOfflineSend.getEntry(GRADE, this.siteId, gradeId),
      CoreUtils.ignoreErrors(AddonModAssign.getParticipants(assign), []),
      AddonModAssignSubmissionDelegate.ready(),
    ]);
    const participant = participants.find(({ id }) => id === submitId);
    const membersToSubmit = hidesNames(assign) ? [] : await this.readMembers(status);

    return { assign, status, unsentGrade: grade, participant, membersToSubmit };
  }

  /** Those of the team who still have to hand in. */
  private async readMembers({ lastattempt }: AddonModAssignStatus) {
    const isBegun = lastattempt?.submission && lastattempt.submission.status !== 'new';
    const ids = (isBegun && lastattempt.submissiongroupmemberswhoneedtosubmit) || [];
    const profiles = ids.map((id) =>
      CoreUtils.ignoreErrors(CoreUser.getProfile(id, this.courseId())),
    );

    return (await Promise.all(profiles)).filter((profile) => !!profile);
  }

  private async show(): Promise<void> {
    const assign = this.assign!;
    const { lastattempt, feedback } = this.status;
    const { submission } = lastattempt ?? {};
    const previous = getPreviousSubmission(this.status);
    const isReopened = submission?.status === 'reopened';
    this.userSubmission = submission;
    this.plugins = submission?.plugins ?? assign.submissionplugins;
    const { data, files, problem } = this.unsent ?? {};
    this.isFormer = isReopened && !!previous && !data;
    const shown = this.isFormer ? previous!.plugins : this.plugins;
    const siteContents = AddonModAssignSubmissionDelegate.getContents(shown);
    this.contents = data?.isRemoved
      ? {}
      : data?.plugindata
        ? AddonModAssignSubmissionDelegate.getUnsentContents(this.plugins, data.plugindata, files)
        : siteContents;
    this.statusBadge =
      data && !data.isRemoved
        ? problem
          ? { text: 'core.notaccepted', color: 'danger' }
          : { text: this.unsent?.isBeingSent ? 'core.beingsent' : 'core.notsent', color: 'warning' }
        : lastattempt && getStatusBadge(assign, lastattempt, data?.isRemoved);
    const isGradeOld =
      lastattempt?.gradingstatus === 'graded' &&
      !assign.markingworkflow &&
      (feedback?.gradeddate ?? Infinity) < (submission?.timemodified ?? 0);
    const isBegun = !!submission && submission.status !== 'new';
    this.gradingBadge = this.unsentGrade
      ? getUnsentGradeBadge(this.unsentGrade)
      : lastattempt &&
        (isBegun || feedback) &&
        getGradingBadge(isGradeOld ? 'gradedfollowupsubmit' : lastattempt.gradingstatus);
    this.timing = getTiming(assign, this.status, CoreTimeUtils.timestamp(), !!data);
    const { kind, endTime = Infinity } = this.timing ?? {};
    this.isTimeUp = kind === 'overdue' || endTime <= CoreTimeUtils.timestamp();

    const { contents } = this;
    const isOverridden = !!data && (submission?.timemodified ?? 0) > data.timemodified;
    const isInConflict =
      isOverridden &&
      problem !== null &&
      !(await isSameContent(siteContents, contents, this.siteId));
    // Unless it was read anew meanwhile.
    if (contents === this.contents) {
      this.siteContents = isInConflict ? siteContents : undefined;
    }
  }
}
