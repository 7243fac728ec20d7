import {
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  input,
  OnChanges,
  OnDestroy,
} from '@angular/core';
import { FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { InputDraft } from '@/course/module/input-draft';
import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreSilentError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { CoreSync, unsentMark } from '@/services/sync/sync';
import { CoreText } from '@/services/text/text';
import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreInputState } from '@/services/util/input-state';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreFormatDatePipe } from '@/ui/pipes/format-date';
import { CoreUserAvatarComponent } from '@/ui/user/user-avatar';
import { CoreUserLinkDirective } from '@/ui/user/user-link';
import type {
  AddonModAssignKind,
  AddonModAssignPlugin,
  AddonModAssignRecord,
  AddonModAssignStatus,
} from '../assign.contract';
import { ADDON_MOD_ASSIGN_COMPONENT, AddonModAssign, hidesNames } from '../assign-service';
import { AddonModAssignSync, GRADE, type GradeWork } from '../assign-sync';
import { AddonModAssignContentComponent } from '../kinds/content';
import { AddonModAssignFeedbackDelegate, type AssignContents } from '../kinds/kinds';
import { getGradingBadge } from '../submission/state';
import { AddonModAssignEditFeedbackModalComponent } from './edit-feedback-modal';
import {
  type GradeForm,
  type GradeRules,
  isSameGrade,
  keepChanges,
  readGrade,
  readGradeRules,
  toForm,
  toUnsentForm,
} from './grade-form';

/** With this begins the table of criteria behind a grade. */
const ADVANCED_GRADE = '<div class="advancedgrade"';

/** The grade and the comments for somebody's work; for those who grade, the form in which they give them. */
@Component({
  selector: 'addon-mod-assign-grade',
  templateUrl: './grade.html',
  styleUrl: './grade.scss',
  imports: [
    AddonModAssignContentComponent,
    CoreFormatDatePipe,
    CoreFormatTextComponent,
    CoreNoticeComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    FormsModule,
    IonButton,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonSelect,
    IonSelectOption,
    IonToggle,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignGradeComponent implements OnChanges, DoCheck, OnDestroy {
  readonly assign = input.required<AddonModAssignRecord>();
  readonly status = input.required<AddonModAssignStatus>();
  /** Whose work is graded; absent where people read their own grade. */
  readonly submitId = input<number>();
  readonly name = input('');
  /** As in "2 of 3". */
  readonly attempts = input('');
  readonly isShown = input(true);

  protected rules?: GradeRules;
  protected form?: GradeForm;
  protected unsent?: CoreOfflineEntry<GradeWork>;
  protected grader?: CoreUserProfileRecord;
  /** Whether somebody has graded otherwise since the form was filled. */
  protected isNewer = false;

  protected readonly gradingBadge = getGradingBadge;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly latest = new CoreLatest();
  private readonly input = new CoreInputState(() => this.form);
  /** What is in the form and not saved yet, for the attempt that is graded. */
  private draft?: { attempt: number; input: InputDraft };
  /** What the form was filled with. */
  private filled?: GradeForm;
  /** What the grade builds on. */
  private base?: { timemodified: number; editid: string };
  private blockedId?: string;
  private isSaving = false;

  async ngOnChanges(): Promise<void> {
    this.blockSync(this.isShown());
    try {
      const { rules, grader, unsent } = await this.latest.run(() => this.read());
      this.rules = rules;
      this.grader = grader;
      this.unsent = unsent;
      await this.fill();
    } catch (error) {
      if (!(error instanceof CoreSilentError)) {
        void CoreDomUtils.showErrorModal(error);
      }
    }
  }

  ngDoCheck(): void {
    this.input.follow();
    this.draft?.input.follow(this.input.isChanged ? this.form : undefined);
  }

  ngOnDestroy(): void {
    this.input.end();
    this.blockSync(false);
  }

  get canSaveGrades(): boolean {
    return !!this.rules?.canSaveGrades;
  }

  /** Asks before a grade is lost. */
  async canLeave(): Promise<boolean> {
    if (this.isSaving) {
      // It is on its way, and comes back as a draft should the site refuse it.
      return true;
    }
    await this.input.canLeave();
    this.draft?.input.end();

    return true;
  }

  /** Sends the grade, or stores it. Answers false when nothing was to send, or when it can't be taken. */
  async submit(): Promise<boolean> {
    const { form, rules, unsent } = this;
    if (!form || !rules || !this.canSaveGrades || !(this.input.isChanged || unsent)) {
      return false;
    }
    const grade = readGrade(form, rules);
    if (grade === undefined) {
      const $a = rules.info.grade;
      await CoreDomUtils.showErrorModal(Translate.instant('addon.mod_assign.badgrade', { $a }));
      return false;
    }

    const { id, cmid } = this.assign();
    const userid = this.submitId()!;
    const syncId = AddonModAssignSync.getGradeSyncId(id, userid);
    const { plugindata } = AddonModAssignFeedbackDelegate.toData(this.plugins, form.contents);
    const status = this.status();
    const { lastattempt } = status;
    this.isSaving = true;
    const result = await AddonModAssignSync.save(GRADE, {
      id: syncId,
      instance: id,
      siteId: this.siteId,
      data: {
        ...this.base!,
        assignid: id,
        userid,
        isblind: hidesNames(this.assign()),
        name: this.name() || `${Translate.instant('addon.mod_assign.hiddenuser')} ${userid}`,
        grade,
        attemptnumber: this.attempt,
        addattempt: form.addAttempt,
        workflowstate: this.assign().markingworkflow ? (lastattempt?.gradingstatus ?? '') : '',
        applytoall: form.applyToAll,
        outcomes: form.outcomes,
        plugindata,
        contents: form.contents,
      },
    });
    this.isSaving = false;
    if (result) {
      this.noteSaved();
      this.base = undefined;
    } else {
      await AddonModAssign.invalidateContent(cmid, undefined, this.siteId);
    }
    // It may have been read again meanwhile.
    if (this.status() !== status) {
      await this.fill();
    }

    return !!result;
  }

  private get attempt(): number {
    return this.status().lastattempt?.submission?.attemptnumber ?? -1;
  }

  protected get plugins(): AddonModAssignPlugin[] {
    return this.status().feedback?.plugins ?? this.assign().feedbackplugins;
  }

  protected get reopenMethod(): string {
    return `addon.mod_assign.attemptreopenmethod_${this.assign().attemptreopenmethod}`;
  }

  /** While the site's people haven't released it, the gradebook doesn't have it. */
  protected get isUnreleased(): boolean {
    const { lastattempt, feedback } = this.status();

    return (
      this.assign().markingworkflow &&
      lastattempt?.gradingstatus !== 'released' &&
      feedback?.grade !== undefined
    );
  }

  protected get allowAddAttempt(): boolean {
    const { attemptreopenmethod, maxattempts } = this.assign();

    return attemptreopenmethod === 'manual' && (maxattempts < 0 || this.attempt < maxattempts - 1);
  }

  /** The grade in words, without the table that may come with it. */
  protected get plainGrade(): string {
    const [grade = ''] = this.status().feedback?.gradefordisplay?.split(ADVANCED_GRADE) ?? [];

    return CoreText.cleanTags(grade, { singleLine: true });
  }

  protected get hasDetails(): boolean {
    return !!this.status().feedback?.gradefordisplay?.includes(ADVANCED_GRADE);
  }

  /** What the site has, where somebody else was faster. */
  protected get siteContents(): AssignContents {
    return AddonModAssignFeedbackDelegate.getContents(this.plugins);
  }

  protected contentOf({ type }: AddonModAssignKind): AssignContents[string] | undefined {
    return (this.form?.contents ?? this.siteContents)[type];
  }

  protected canComment({ type }: AddonModAssignKind): boolean {
    return this.canSaveGrades && AddonModAssignFeedbackDelegate.getKind(type)?.edits === 'text';
  }

  protected isUnsent({ type }: AddonModAssignKind): boolean {
    const plugins = this.status().feedback?.plugins ?? [];
    const onSite = AddonModAssignFeedbackDelegate.getContents(plugins)[type]?.text ?? null;

    return !!this.form && this.form.contents[type]?.text !== onSite;
  }

  protected async editFeedback(plugin: AddonModAssignPlugin): Promise<void> {
    const content = this.form!.contents[plugin.type];
    const edited = await CoreModals.openModal<{ text: string | null }>({
      component: AddonModAssignEditFeedbackModalComponent,
      componentProps: {
        assign: this.assign(),
        plugin,
        userId: this.submitId(),
        attempt: this.attempt,
        text: content.text,
      },
    });
    if (edited) {
      this.form!.contents[plugin.type] = { ...content, text: edited.text };
    }
  }

  /** Gives up the grade that waits, for the one on the site. */
  protected async discardUnsent(): Promise<void> {
    const question = CoreDomUtils.showDeleteConfirm('addon.mod_assign.confirmdiscard');
    if (this.unsent && (await CoreUtils.promiseWorks(question))) {
      this.noteSaved();
      const unsent = { work: GRADE, entry: this.unsent };
      await AddonModAssignSync.discard(this.assign().id, unsent, this.siteId);
    }
  }

  protected async showAdvancedGrade(): Promise<void> {
    await CoreContentViewer.viewText(
      Translate.instant('addon.mod_assign.grade'),
      this.status().feedback!.gradefordisplay!,
      { component: ADDON_MOD_ASSIGN_COMPONENT, componentId: this.assign().cmid },
    );
  }

  /** For grades that are more than a number. */
  protected async openSite(): Promise<void> {
    const site = CoreSites.getRequiredCurrentSite();
    const { cmid } = this.assign();
    await site.openInBrowserWithAutoLogin(
      `${site.siteUrl}/mod/assign/view.php?id=${cmid}&action=grader&userid=${this.submitId()}`,
    );
  }

  private async read() {
    const userId = this.submitId();
    const { grader } = this.status().feedback ?? {};
    const assign = this.assign();
    const [rules, unsent, profile] = await Promise.all([
      userId === undefined ? undefined : readGradeRules(assign, userId),
      userId === undefined
        ? undefined
        : CoreOfflineSend.getEntry(
            GRADE,
            this.siteId,
            AddonModAssignSync.getGradeSyncId(assign.id, userId),
          ),
      grader ? CoreUtils.ignoreErrors(CoreUser.getProfile(grader, assign.course)) : undefined,
      AddonModAssignFeedbackDelegate.ready(),
    ]);

    return { rules, unsent, grader: profile };
  }

  /** Fills the form with what waits on this device, or else with what the site has. What somebody has changed stays. */
  private async fill(): Promise<void> {
    const { rules, unsent } = this;
    if (!rules || this.isSaving) {
      return;
    }
    const timemodified = this.status().feedback?.gradeddate ?? 0;
    const saved = toForm(this.assign(), this.status(), rules);
    const shown = unsent ? toUnsentForm(saved, unsent.data, rules) : saved;
    let isDraftOld = false;
    const begun = await this.getDraft().read(shown, (original, form, now) => {
      isDraftOld = !isSameGrade(original, now);
      return keepChanges(original, form, now);
    });
    if (!this.base || !this.input.isChanged) {
      const { editid = crypto.randomUUID() as string, timemodified: seen = timemodified } =
        unsent?.data ?? {};
      this.base = { timemodified: seen, editid };
      this.isNewer = isDraftOld;
    }
    const changed = this.input.isChanged && this.form;
    this.input.fillWith(shown);
    this.form = changed ? keepChanges(this.filled!, changed, shown) : (begun ?? shown);
    this.filled = structuredClone(shown);
    if (timemodified > this.base.timemodified) {
      this.isNewer = !isSameGrade(saved, this.form);
      this.base.timemodified = timemodified;
    }
  }

  /** It belongs to one attempt: a newer one begins without it. */
  private getDraft(): InputDraft {
    const { siteId, attempt } = this;
    if (this.draft?.attempt !== attempt) {
      this.draft?.input.end();
      const id = `${ADDON_MOD_ASSIGN_COMPONENT} grade ${this.assign().id} ${this.submitId()} ${attempt}`;
      this.draft = { attempt, input: new InputDraft(() => ({ siteId, id })) };
    }

    return this.draft.input;
  }

  private noteSaved(): void {
    this.input.noteSaved();
    this.draft?.input.follow(undefined);
    this.filled = structuredClone(this.form);
  }

  /** The synchronisation doesn't send a grade that somebody is changing. */
  private blockSync(isBlocked: boolean): void {
    const userId = this.submitId();
    if (isBlocked && !this.blockedId && userId !== undefined) {
      const id = AddonModAssignSync.getGradeSyncId(this.assign().id, userId);
      this.blockedId = unsentMark(GRADE, id);
      CoreSync.blockOperation(ADDON_MOD_ASSIGN_COMPONENT, this.blockedId, 'grade', this.siteId);
    } else if (!isBlocked && this.blockedId) {
      CoreSync.unblockOperation(ADDON_MOD_ASSIGN_COMPONENT, this.blockedId, 'grade', this.siteId);
      this.blockedId = undefined;
      void AddonModAssignSync.syncUnsent(this.assign().id, this.siteId);
    }
  }
}
