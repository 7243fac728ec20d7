import {
  afterNextRender,
  ChangeDetectionStrategy,
  Component,
  computed,
  DestroyRef,
  ElementRef,
  inject,
  input,
  OnInit,
  signal,
  viewChild,
} from '@angular/core';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { TranslatePipe } from '@ngx-translate/core';

import { ACTIVITY_WORK_CHANGED } from '@/services/course/activity-sync';
import { listen } from '@/services/events/events';
import { Translate } from '@/services/lang/translate';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { answerSoon } from '@/services/sync/patience';
import { CoreUser } from '@/services/user/user';
import { readTime } from '@/services/time/site-clock';
import { CoreUtils } from '@/services/util/utils';
import { CoreComments } from '@/social/comments/comments';
import { CoreCommentsComponent } from '@/social/comments/comments-summary';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { pageContent } from '@/ui/page-content/page-content';
import { CoreTabComponent } from '@/ui/tabs/tab';
import { CoreTabsComponent } from '@/ui/tabs/tabs';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import type { AddonModAssignPlugin, AddonModAssignStatus } from '../assign.contract';
import { AddonModAssign, hidesNames } from '../assign-service';
import { AddonModAssignSync, GRADE, SUBMISSION } from '../assign-sync';
import { AddonModAssignGradeComponent } from '../grading/grade';
import { AddonModAssignContentComponent } from '../kinds/content';
import { AddonModAssignSubmissionDelegate, isGiven, isSameContent } from '../kinds/kinds';
import { AddonModAssignActionsComponent } from './actions';
import { AddonModAssignFactsComponent } from './facts';
import { getStateOfGrade, getWorkState, type WorkRead } from './state';

/** A kind with which nothing is handed in. */
const COMMENTS = 'comments';
/** In pixels: with less, work and grade have no room beside each other. */
const WIDE = 720;

/** Somebody's work in an assignment: how far it is, what is in it, and the grade. */
@Component({
  selector: 'addon-mod-assign-submission',
  templateUrl: './submission.html',
  styleUrl: './submission.scss',
  imports: [
    AddonModAssignActionsComponent,
    AddonModAssignContentComponent,
    AddonModAssignFactsComponent,
    AddonModAssignGradeComponent,
    CoreCommentsComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreTabComponent,
    CoreTabsComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    IonBadge,
    IonItem,
    IonLabel,
    TranslatePipe,
  ],
  // The form for the grade isn't made of signals.
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignSubmissionComponent implements OnInit {
  readonly courseId = input.required<number>();
  readonly moduleId = input.required<number>();
  /** Whose work to review; the person's own when absent. Where names are hidden, a number that tells nothing. */
  readonly submitId = input<number>();

  readonly siteId = CoreSites.getCurrentSiteId();
  private readonly userId = CoreSites.getCurrentSiteUserId();
  readonly content = pageContent({
    read: (options) => this.read(options),
    // Others of the team and teachers change it, too.
    isLive: () => true,
    failureText: 'core.course.errorgetmodule',
  });
  readonly isReview = computed(() => this.submitId() !== undefined);
  /** Whether the site has something newer than this device, so that it would refuse that. */
  readonly hasNewerOnSite = computed(() => {
    const { unsent, state } = this.content.value() ?? {};

    return !!unsent && (!state!.waiting || !!state!.siteContents);
  });

  /** Those in which there is something; all where there is nothing at all. */
  protected readonly shownPlugins = computed<AddonModAssignPlugin[]>(() => {
    const { plugins, contents } = this.content.value()!.state;
    const given = plugins.filter(({ type }) => type !== COMMENTS);
    const full = given.filter(({ type }) => isGiven(contents[type]));

    return full.length ? full : given;
  });
  /** Whether people can talk about the work. Where names are hidden, comments would tell them. */
  protected readonly hasComments = computed(() => {
    const { assign, status, state } = this.content.value()!;
    const { submission } = status.lastattempt ?? {};

    return (
      !!submission?.id &&
      submission.status !== 'new' &&
      state.plugins.some(({ type }) => type === COMMENTS) &&
      !(this.isReview() && hidesNames(assign)) &&
      CoreComments.areCommentsEnabledInSite()
    );
  });
  /** Whether the person has handed in the work of their team, and others still have to. */
  protected readonly waitsForTeam = computed(() => {
    const { lastattempt } = this.content.value()!.status;
    const members = lastattempt?.submissiongroupmemberswhoneedtosubmit ?? [];

    return !this.isReview() && members.length > 0 && !members.includes(this.userId);
  });
  protected readonly attempts = computed(() => {
    const { assign, status } = this.content.value()!;
    const { maxattempts } = assign;
    const total =
      maxattempts < 0 ? Translate.instant('addon.mod_assign.unlimitedattempts') : maxattempts;
    const current = (status.lastattempt?.submission?.attemptnumber ?? 0) + 1;

    return Translate.instant('addon.mod_assign.outof', { $a: { current, total } });
  });
  protected readonly selectedTab = signal('submission');
  /** Whether the countdown has ended since the work was read. */
  protected readonly hasTimerEnded = signal(false);
  private readonly isWide = signal(false);
  /** Whoever grades sees the work beside the grade, where there is room. */
  protected readonly showsBoth = computed(() => this.isReview() && this.isWide());

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly destroyRef = inject(DestroyRef);
  private readonly tabs = viewChild(CoreTabsComponent);
  private readonly gradeComponent = viewChild(AddonModAssignGradeComponent);

  constructor() {
    listen(
      ACTIVITY_WORK_CHANGED,
      ({ modName, instance }) => {
        if (modName === 'assign' && instance === this.content.value()?.assign.id) {
          void this.content.reread();
        }
      },
      this.siteId,
    );
    afterNextRender(() => {
      const size = new ResizeObserver(() => this.isWide.set(this.element.clientWidth >= WIDE));
      size.observe(this.element);
      this.destroyRef.onDestroy(() => size.disconnect());
    });
  }

  async ngOnInit(): Promise<void> {
    if (this.isReview()) {
      const { id } = await AddonModAssign.getAssignment(this.moduleId());
      void AddonModAssignSync.syncUnsent(id, this.siteId);
    }
  }

  // For the page on which work is graded.

  /** Sends the grade. Answers whether there was something to send, and the site or this device has it now. */
  async submitGrade(): Promise<boolean> {
    const isSaved = (await this.gradeComponent()?.submit()) ?? false;
    if (isSaved) {
      this.showWork();
    }

    return isSaved;
  }

  protected showWork(): void {
    this.tabs()?.selectTab('submission');
  }

  /** Asks where a grade would be lost. */
  async canLeave(): Promise<boolean> {
    return (await this.gradeComponent()?.canLeave()) ?? true;
  }

  get canSaveGrades(): boolean {
    return !!this.gradeComponent()?.canSaveGrades;
  }

  private async read(options: CoreSitesCommonWSOptions) {
    const submitId = this.submitId();
    const [assign, now] = await Promise.all([
      AddonModAssign.getAssignment(this.moduleId()),
      readTime(this.siteId),
      AddonModAssignSubmissionDelegate.ready(),
    ]);
    const read = await (submitId === undefined
      ? this.readOwn(assign, options)
      : this.readOther(assign, submitId, options));
    const state = await this.judge({ assign, now, ...read });
    const gradeBadge = getStateOfGrade(assign, read.status, read.unsentGrade);
    this.hasTimerEnded.set(false);

    return { assign, now, ...read, state, gradeBadge };
  }

  private async readOwn(assign: WorkRead['assign'], options: CoreSitesCommonWSOptions) {
    const status = await AddonModAssign.getSubmissionStatus(assign, options);
    const id = String(assign.id);

    return {
      status,
      unsent: await CoreOfflineSend.getEntry(SUBMISSION, this.siteId, id),
      editid: await CoreOfflineSend.getEditId(SUBMISSION, this.siteId, id),
      unsentGrade: undefined,
      participant: undefined,
      membersToSubmit: await this.readMembers(status),
    };
  }

  private async readOther(
    assign: WorkRead['assign'],
    submitId: number,
    options: CoreSitesCommonWSOptions,
  ) {
    const gradeId = AddonModAssignSync.getGradeSyncId(assign.id, submitId);
    const [status, unsentGrade, participants] = await Promise.all([
      AddonModAssign.getStatusOf(assign, submitId, options),
      CoreOfflineSend.getEntry(GRADE, this.siteId, gradeId),
      CoreUtils.ignoreErrors(AddonModAssign.getParticipants(assign), []),
    ]);
    // Some teachers may only list their own groups.
    const readPerson = () =>
      hidesNames(assign) ? undefined : answerSoon(CoreUser.getProfile(submitId, this.courseId()));

    return {
      status,
      unsent: undefined,
      editid: undefined,
      unsentGrade,
      participant: participants.find(({ id }) => id === submitId) ?? (await readPerson()),
      membersToSubmit: hidesNames(assign) ? [] : await this.readMembers(status),
    };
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

  /** Two versions that say the same are no conflict. */
  private async judge(read: WorkRead) {
    const state = getWorkState(read);
    const { siteContents, contents } = state;
    const isSame = !!siteContents && (await isSameContent(siteContents, contents, this.siteId));

    return isSame ? getWorkState({ ...read, isSame }) : state;
  }
}
