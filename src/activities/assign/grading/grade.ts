import {
  ChangeDetectionStrategy,
  Component,
  effect,
  input,
  OnChanges,
  output,
  signal,
  untracked,
} from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonIcon } from '@ionic/angular/ion-icon';
import { IonInput } from '@ionic/angular/ion-input';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonToggle } from '@ionic/angular/ion-toggle';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreContentViewer } from '@/services/dialogs/content-viewer';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreSilentError } from '@/services/errors/errors';
import type { CoreGradeItemRecord } from '@/services/grades/grades.contract';
import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { CoreText } from '@/services/text/text';
import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreLatest } from '@/services/util/latest';
import { CoreUtils } from '@/services/util/utils';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { field } from '@/ui/item-editor/field';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreWaitingTextPipe } from '@/ui/not-sent/waiting-text';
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
import {
  AddonModAssignFeedbackDelegate,
  type AssignContent,
  type AssignContents,
  saysTheSame,
} from '../kinds/kinds';
import { getGradingBadge } from '../submission/state';
import { AddonModAssignEditFeedbackModalComponent } from './edit-feedback-modal';
import {
  type GradeForm,
  type GradeRules,
  nameGrade,
  nameOutcomes,
  readGrade,
  readGradeRules,
  showGrade,
  toForm,
  toOutcomes,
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
    CoreItemFormComponent,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreUserAvatarComponent,
    CoreUserLinkDirective,
    CoreWaitingTextPipe,
    IonButton,
    IonIcon,
    IonInput,
    IonItem,
    IonLabel,
    IonSelect,
    IonSelectOption,
    IonToggle,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
  host: { '[attr.inert]': "isFilling ? '' : null", '[attr.aria-hidden]': 'isFilling || null' },
})
export class AddonModAssignGradeComponent implements OnChanges {
  readonly assign = input.required<AddonModAssignRecord>();
  readonly status = input.required<AddonModAssignStatus>();
  /** Whose work is graded; absent where people read their own grade. */
  readonly submitId = input<number>();
  readonly name = input('');
  /** As in "2 of 3". */
  readonly attempts = input('');
  readonly isShown = input(true);

  /** Somebody has pressed Enter in the form. */
  readonly entered = output();
  /** They want to read first how the work was changed meanwhile. */
  readonly outdated = output();

  protected rules?: GradeRules;
  /** Why there is no form. */
  protected failure?: string;
  protected readonly grader = signal<CoreUserProfileRecord | undefined>(undefined);
  protected readonly form = new FormGroup({
    grade: field<string | number>(''),
    outcomes: field<GradeForm['outcomes']>({}),
    addAttempt: field(false),
    applyToAll: field(false),
    contents: field<AssignContents>({}),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: GRADE,
    sync: AddonModAssignSync,
    createId: () => this.id,
    fill: (unsent) => toUnsentForm(unsent, this.rules!),
    read: (_, readingStrategy) => this.readSaved(readingStrategy),
    save: (id, input, base) => this.send(id, input, base),
    opensByItself: true,
  });

  protected readonly gradingBadge = getGradingBadge;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly latest = new CoreLatest();
  /** The one that the form is about. Once it is graded, there may be a new one. */
  private openAttempt?: number;
  /** Whether all has come that people grade this attempt with. It stays in its place while the form is filled anew. */
  private isReady = false;

  constructor() {
    effect(() => {
      const { grader } = this.status().feedback ?? {};
      untracked(() => void this.readGrader(grader));
    });
  }

  ngOnChanges(): void {
    void this.start();
  }

  protected async start(): Promise<void> {
    this.failure = undefined;
    try {
      this.setRules(await this.latest.run(() => this.readRules()));
      await this.follow();
      this.isReady ||= this.isOpen || !this.canSaveGrades;
    } catch (error) {
      if (error instanceof CoreSilentError) {
        return;
      }
      if (this.isOpen) {
        void CoreDomUtils.showErrorModal(error);
      } else {
        this.failure = CoreErrorHelper.getErrorMessageFromError(error) ?? '';
      }
    }
  }

  /** For what a slow site tells of the gradebook after all. */
  private async addLate(userId: number, items: Promise<CoreGradeItemRecord[]>): Promise<void> {
    const rules = await readGradeRules(this.assign(), userId, undefined, items);
    if (userId === this.submitId()) {
      this.setRules(rules);
    }
  }

  get canSaveGrades(): boolean {
    return !!this.rules?.canSaveGrades;
  }

  /** Asks before a grade is lost. */
  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  /** Sends the grade, or stores it. Answers false when nothing was to send, or when it can't be taken. */
  async submit(): Promise<boolean> {
    const { editor, form, rules } = this;
    if (!rules?.canSaveGrades) {
      return false;
    }
    if (!editor.isChanged() && !editor.isStored()) {
      // Whoever has typed the same again learns of what others have given meanwhile.
      void editor.look({ atOnce: true });
      return false;
    }
    const grade = readGrade(form.getRawValue(), rules);
    if (grade === undefined) {
      const $a = rules.info.grade;
      await CoreDomUtils.showErrorModal(Translate.instant('addon.mod_assign.badgrade', { $a }));
      return false;
    }
    // As the site will tell it: "70.0" would look as if somebody else had changed it.
    form.controls.grade.setValue(showGrade(grade, rules));

    const isSaved = !!(await editor.save());
    if (isSaved) {
      // There may be a new attempt by now.
      void this.start();
    }

    return isSaved;
  }

  private async send(
    id: string,
    form: GradeForm,
    base: SiteChangeBase,
  ): Promise<CoreSendResult<unknown> | undefined> {
    const assign = this.assign();
    const userid = this.submitId()!;
    const { gradingstatus = '', submission } = this.status().lastattempt ?? {};
    const { plugindata } = AddonModAssignFeedbackDelegate.toData(this.plugins, form.contents);
    const grade = readGrade(form, this.rules!)!;
    const data: GradeWork = {
      ...base,
      assignid: assign.id,
      userid,
      isblind: hidesNames(assign),
      name: this.name() || `${Translate.instant('addon.mod_assign.hiddenuser')} ${userid}`,
      grade,
      gradename: nameGrade(grade, this.rules!),
      attemptnumber: this.openAttempt!,
      addattempt: form.addAttempt,
      workflowstate: assign.markingworkflow ? gradingstatus : '',
      applytoall: form.applyToAll,
      outcomes: form.outcomes as Record<string, number>,
      outcomenames: nameOutcomes(form, this.rules!),
      plugindata,
      contents: form.contents,
    };
    const toSave = { id, instance: assign.id, siteId: this.siteId, data };
    const workmodified = submission?.timemodified ?? 0;
    let isOutdated = false;
    let result = await AddonModAssignSync.save(
      GRADE,
      { ...toSave, data: { ...data, workmodified } },
      (error) => (isOutdated = (error as { errorcode?: string }).errorcode === 'workchanged'),
    );
    if (isOutdated && (await this.wantsToSaveAnyway())) {
      result = await AddonModAssignSync.save(GRADE, toSave);
    } else if (isOutdated) {
      this.outdated.emit();
    }
    if (!result) {
      // Nobody waits for this: a tap on "Save" counts at once.
      void CoreUtils.ignoreErrors(this.lookForOthers(assign, userid));
    }

    return result;
  }

  /** Somebody else may have graded. */
  private async lookForOthers(assign: AddonModAssignRecord, userid: number): Promise<void> {
    await AddonModAssign.invalidateContent(assign.cmid, undefined, this.siteId);
    this.setRules(await readGradeRules(assign, userid));
    await this.editor.look();
  }

  private wantsToSaveAnyway(): Promise<boolean> {
    return CoreUtils.promiseWorks(
      CoreDomUtils.showConfirm(
        Translate.instant('addon.mod_assign.newerwork'),
        undefined,
        Translate.instant('core.save'),
        Translate.instant('addon.mod_assign.readnewerwork'),
      ),
    );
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

  private get siteContents(): AssignContents {
    return AddonModAssignFeedbackDelegate.getContents(this.plugins);
  }

  protected contentOf({ type }: AddonModAssignKind): AssignContent | undefined {
    return this.form.value.contents?.[type] ?? this.siteContents[type];
  }

  protected canComment({ type }: AddonModAssignKind): boolean {
    return this.canSaveGrades && AddonModAssignFeedbackDelegate.getKind(type)?.edits === 'text';
  }

  protected isUnsent({ type }: AddonModAssignKind): boolean {
    const { contents } = this.form.getRawValue();

    return type in contents && !saysTheSame(contents[type], this.siteContents[type]);
  }

  protected setContent({ type }: AddonModAssignKind, content: AssignContent): void {
    const { contents } = this.form.controls;
    contents.setValue({ ...contents.value, [type]: content });
  }

  protected setOutcome(itemNumber: string, chosen: number): void {
    const { outcomes } = this.form.controls;
    outcomes.markAsDirty();
    outcomes.setValue({ ...outcomes.value, [itemNumber]: chosen });
  }

  /** What is written in the modal is in the form at once, which keeps it. */
  protected async editFeedback(plugin: AddonModAssignPlugin): Promise<void> {
    const { contents } = this.form.controls;
    // What others say meanwhile isn't overwritten unseen.
    contents.markAsDirty();
    const former = contents.value;
    const control = new FormControl(former[plugin.type]?.text ?? null);
    control.valueChanges.subscribe((text) => this.setContent(plugin, { text, files: [] }));
    const isDone = await CoreModals.openModal<boolean>({
      component: AddonModAssignEditFeedbackModalComponent,
      componentProps: { assign: this.assign(), plugin, control },
    });
    if (!isDone) {
      contents.setValue(former);
    }
  }

  /** Gives up the grade that waits, for the one on the site. */
  protected async discardUnsent(): Promise<void> {
    if (await this.editor.discard()) {
      await this.start();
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

  private async readRules(): Promise<GradeRules | undefined> {
    const userId = this.submitId();
    const [rules] = await Promise.all([
      userId === undefined
        ? undefined
        : readGradeRules(this.assign(), userId, (items) => this.addLate(userId, items)),
      AddonModAssignFeedbackDelegate.ready(),
    ]);

    return rules;
  }

  /** Nobody waits for it: until it is there, and where it can't be read, the date of the grade says enough. */
  private async readGrader(id: number | undefined): Promise<void> {
    this.grader.update((former) => (former?.id === id ? former : undefined));
    const { course } = this.assign();
    const profile = id ? await CoreUtils.ignoreErrors(CoreUser.getProfile(id, course)) : undefined;
    if (profile && this.status().feedback?.grader === id) {
      this.grader.set(profile);
    }
  }

  private setRules(rules?: GradeRules): void {
    const wasKnown = !!this.rules?.isKnown;
    if (wasKnown && rules && !rules.isKnown) {
      // What the gradebook has told before serves until it answers again.
      return;
    }
    this.rules = rules;
    const { grade, outcomes } = this.form.controls;
    // Whoever has typed before the gradebook said so can still take it back.
    if (rules?.isLocked && !grade.dirty) {
      grade.disable({ emitEvent: false });
    } else {
      grade.enable({ emitEvent: false });
    }
    if (rules && !wasKnown && this.editor.state() === 'editing') {
      this.editor.follow({ outcomes: { ...toOutcomes(rules), ...outcomes.value } });
    }
  }

  /** Fills the form, or has it follow the site. */
  private async follow(): Promise<void> {
    const { editor } = this;
    if (editor.state() === 'saving') {
      return;
    }
    const isOpen = editor.state() === 'editing';
    const isSameAttempt = this.attempt === this.openAttempt;
    if (isOpen && (editor.isChanged() || isSameAttempt)) {
      await editor.look();
      return;
    }
    if (isOpen) {
      editor.close();
    }
    if (this.canSaveGrades && this.isShown()) {
      this.isReady &&= isSameAttempt;
      this.openAttempt = this.attempt;
      await editor.open(this.assign().id, this.id);
    }
  }

  private get isOpen(): boolean {
    return ['editing', 'saving'].includes(this.editor.state());
  }

  /** Whether what people grade with is still to come. */
  protected get isComing(): boolean {
    return this.submitId() !== undefined && !this.isReady && this.failure === undefined;
  }

  protected get hasForm(): boolean {
    return this.canSaveGrades && this.failure === undefined;
  }

  /** After a grade was given up, nobody can write until the form is filled again. */
  protected get isFilling(): boolean {
    return this.hasForm && this.isReady && !this.isOpen;
  }

  private get id(): string {
    return AddonModAssignSync.getGradeSyncId(this.assign().id, this.submitId()!);
  }

  private async readSaved(
    readingStrategy: CoreSitesReadingStrategy,
  ): Promise<Partial<GradeForm> & { timemodified: number }> {
    const assign = this.assign();
    const userId = this.submitId()!;
    const asksSite = readingStrategy !== CoreSitesReadingStrategy.CACHE_FIRST;
    const [status, gradebook] = await Promise.all([
      AddonModAssign.getStatusOf(assign, userId, { siteId: this.siteId, readingStrategy }),
      // Outcomes stand in the gradebook.
      asksSite && this.rules!.outcomes.length ? readGradeRules(assign, userId) : undefined,
    ]);

    return {
      ...toForm(assign, status, gradebook?.isKnown ? gradebook : this.rules!),
      // What people want with their next grade isn't on the site: once they can choose, it stays as it is.
      ...(this.editor.state() === 'opening' && {
        addAttempt: false,
        applyToAll: assign.teamsubmission,
      }),
      timemodified: status.feedback?.gradeddate ?? 0,
    };
  }
}
