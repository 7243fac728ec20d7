import {
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  ElementRef,
  inject,
  OnDestroy,
  OnInit,
} from '@angular/core';
import { FormControl, FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonCheckbox } from '@ionic/angular/ion-checkbox';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreError } from '@/services/errors/errors';
import { CoreFile } from '@/services/files/file';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreSync } from '@/services/sync/sync';
import { CoreForms } from '@/services/util/forms';
import { CoreInputState } from '@/services/util/input-state';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { CoreTimerComponent } from '@/ui/timer/timer';
import type {
  AddonModAssignPlugin,
  AddonModAssignRecord,
  AddonModAssignStatus,
} from '../assign.contract';
import { ADDON_MOD_ASSIGN_COMPONENT, AddonModAssign } from '../assign-service';
import { ADDED_FILES, AddonModAssignSync, SUBMISSION } from '../assign-sync';
import { AddonModAssignContentComponent } from '../kinds/content';
import {
  AddonModAssignSubmissionDelegate,
  type AssignContents,
  isEmpty,
  isSameContent,
} from '../kinds/kinds';
import { getEndTime } from '../submission/state';

/** A kind of content in the form. */
interface Field {
  plugin: AddonModAssignPlugin;
  edits?: 'text' | 'files';
  text: FormControl<string | null>;
  files: CoreFormFile[];
}

/** Where people write what they hand in, and add files. */
@Component({
  selector: 'page-addon-mod-assign-edit',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    AddonModAssignContentComponent,
    CoreAttachmentsComponent,
    CoreBackButton,
    CoreFilesComponent,
    CoreFormatTextComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreRichTextEditorComponent,
    CoreTimerComponent,
    FormsModule,
    IonButton,
    IonButtons,
    IonCheckbox,
    IonContent,
    IonHeader,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignEditPage implements CorePageWithInput, OnInit, DoCheck, OnDestroy {
  title = Translate.instant('addon.mod_assign.editsubmission');
  loaded = false;
  assign?: AddonModAssignRecord;

  protected readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  protected readonly moduleId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected fields: Field[] = [];
  protected submissionStatement?: string;
  protected submissionStatementAccepted = false;
  protected timeLimitEndTime = 0;
  protected isTimeUp = false;
  /** What somebody has put on the site since this form was filled. */
  protected newer?: AssignContents;

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly input = new CoreInputState(() => (this.loaded ? this.getInput() : undefined));
  /** What the change builds on. */
  private base = { timemodified: 0, editid: crypto.randomUUID() as string };
  /** Tells what the form was filled with. */
  private filledWith = '';
  /** Ends when the added files are safe. */
  private keeping: Promise<unknown> = Promise.resolve();
  private isSaving = false;
  private isSaved = false;
  private isDestroyed = false;

  async ngOnInit(): Promise<void> {
    try {
      await this.fetchAssignment();
    } catch (error) {
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
    }
  }

  ngDoCheck(): void {
    this.input.follow();
  }

  ngOnDestroy(): void {
    this.isDestroyed = true;
    this.input.end();
    this.unblock();
  }

  async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    CoreForms.triggerFormCancelledEvent(this.element, this.siteId);
    this.dropCopies();

    return true;
  }

  async save(): Promise<void> {
    if (!this.loaded || !this.assign || this.isSaving) {
      return;
    }
    if (!this.input.isChanged && !this.newer) {
      await CoreNavigator.back();
      return;
    }
    this.isSaving = true;
    try {
      await this.checkAndSend();
    } finally {
      this.isSaving = false;
    }
  }

  private async checkAndSend(): Promise<void> {
    const contents = this.getContents();
    if (this.submissionStatement && !this.submissionStatementAccepted) {
      void CoreDomUtils.showErrorModal('addon.mod_assign.acceptsubmissionstatement', true);
    } else if (isEmpty(contents)) {
      void CoreDomUtils.showErrorModal('addon.mod_assign.submissionempty', true);
    } else if (await CoreUtils.promiseWorks(this.confirmUpload(contents))) {
      await this.send(contents);
    }
  }

  private async fetchAssignment(): Promise<void> {
    const { siteId } = this;
    const assign = await AddonModAssign.getAssignment(this.moduleId, { siteId });
    this.title = assign.name || this.title;
    if (this.isDestroyed) {
      return;
    }
    // From now on the synchronisation leaves alone what is being changed here.
    CoreSync.blockOperation(this.component, assign.id, 'edit', siteId);
    this.assign = assign;
    await AddonModAssignSync.waitForSync(assign.id, siteId);
    await AddonModAssignSubmissionDelegate.ready();

    let status = await this.readStatus();
    if (!status.lastattempt?.canedit) {
      throw new CoreError(Translate.instant('addon.mod_assign.cannotedit'));
    }
    if (assign.timelimit && !status.lastattempt.submission?.timestarted) {
      await AddonModAssign.startSubmission(assign, siteId);
      status = await this.readStatus();
    }
    await this.fill(status);
    this.input.fillWith(this.getInput());
    await this.restoreFiles();
    this.loaded = true;
    this.logView();
  }

  private async fill({ lastattempt }: AddonModAssignStatus): Promise<void> {
    const assign = this.assign!;
    const submission = lastattempt?.submission;
    const plugins = submission?.plugins ?? assign.submissionplugins;
    const unsent = await CoreOfflineSend.getEntry(SUBMISSION, this.siteId, String(assign.id));
    const { plugindata, isRemoved, timemodified, editid } = unsent?.data ?? {};
    const siteContents = AddonModAssignSubmissionDelegate.getContents(plugins);
    let contents = siteContents;
    if (isRemoved) {
      contents = AddonModAssignSubmissionDelegate.getContents(assign.submissionplugins);
    } else if (plugindata) {
      const files = await CoreFileUploader.copyFilesToEdit(unsent!.files);
      contents = AddonModAssignSubmissionDelegate.getUnsentContents(plugins, plugindata, files);
    }
    this.base = {
      timemodified: timemodified ?? submission?.timemodified ?? 0,
      editid: editid ?? this.base.editid,
    };
    this.filledWith = `${submission?.timemodified} ${unsent?.version}`;
    await this.noteNewer(submission?.timemodified, siteContents, contents);
    this.fields = plugins.map((plugin) => ({
      plugin,
      edits: AddonModAssignSubmissionDelegate.getKind(plugin.type)?.edits,
      text: new FormControl(contents[plugin.type].text),
      files: contents[plugin.type].files,
    }));
    this.timeLimitEndTime = getEndTime(assign.timelimit, submission?.timestarted);
    const { requiresubmissionstatement, submissiondrafts, submissionstatement } = assign;
    this.submissionStatement =
      requiresubmissionstatement && !submissiondrafts ? submissionstatement : undefined;
  }

  /** Others of a team, or the same person on another device, may have been faster. Then both versions show. */
  private async noteNewer(
    timemodified = 0,
    siteContents: AssignContents,
    own: AssignContents,
  ): Promise<void> {
    if (timemodified > this.base.timemodified) {
      this.newer = (await isSameContent(siteContents, own, this.siteId)) ? undefined : siteContents;
      this.base.timemodified = timemodified;
    }
  }

  private async send(contents: AssignContents): Promise<void> {
    const { siteId, element } = this;
    const { id } = this.assign!;
    const plugins = this.fields.map(({ plugin }) => plugin);
    const { files, ...data } = AddonModAssignSubmissionDelegate.toData(plugins, contents);
    // They go with the work now.
    await this.forgetFiles();
    const result = await AddonModAssignSync.save(SUBMISSION, {
      id: String(id),
      instance: id,
      siteId,
      data: { ...data, ...this.base, acceptstatement: this.submissionStatementAccepted },
      files,
    });
    if (!result) {
      this.keepFiles();
      const { lastattempt } = await this.readStatus();
      const submission = lastattempt?.submission;
      const siteContents = AddonModAssignSubmissionDelegate.getContents(submission?.plugins ?? []);
      await this.noteNewer(submission?.timemodified, siteContents, contents);
      return;
    }
    this.isSaved = true;
    this.input.noteSaved();
    this.newer = undefined;
    CoreForms.triggerFormSubmittedEvent(element, result.state === 'sent', siteId);
    // The page may already have been left for another one.
    if (!this.isDestroyed) {
      await CoreNavigator.back();
    }
  }

  private readStatus(): Promise<AddonModAssignStatus> {
    return AddonModAssign.getSubmissionStatus(this.assign!, {
      siteId: this.siteId,
      readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
    });
  }

  private getContents(): AssignContents {
    return Object.fromEntries(
      this.fields.map(({ plugin, text, files }) => [
        plugin.type,
        { text: text.value, files: [...files] },
      ]),
    );
  }

  private getInput() {
    return this.getContents();
  }

  /** Only files are worth a question. */
  private async confirmUpload(contents: AssignContents): Promise<void> {
    const files = Object.values(contents).flatMap((content) => content.files);
    const own = files.filter((file) => CoreUtils.isFileEntry(file));
    const blobs = await Promise.all(own.map((file) => CoreFile.readFile(file)));
    const size = blobs.reduce((sum, blob) => sum + blob.size, 0);
    if (size) {
      await CoreFileUploaderHelper.confirmUploadFile(size, true, true);
    }
  }

  /** Browsers on phones end pages that are out of sight, such as while somebody takes a picture. */
  protected keepFiles(): void {
    const { siteId, filledWith } = this;
    const files = this.fields.flatMap((field) => field.files);
    const id = String(this.assign!.id);
    this.keeping = this.keeping.then(() =>
      CoreUtils.ignoreErrors(
        CoreOfflineSend.run(ADDED_FILES, {
          siteId,
          id,
          files,
          data: { filledWith },
          canSend: false,
        }),
      ),
    );
  }

  /** Brings back the files that were added before the browser ended. */
  private async restoreFiles(): Promise<void> {
    const field = this.fields.find(({ edits }) => edits === 'files');
    const kept = await CoreOfflineSend.getEntry(ADDED_FILES, this.siteId, String(this.assign!.id));
    if (field && kept) {
      const files = await CoreFileUploader.copyFilesToEdit(kept.files);
      field.files =
        kept.data.filledWith === this.filledWith
          ? files
          : [...field.files, ...files.filter((file) => CoreUtils.isFileEntry(file))];
    }
  }

  private async forgetFiles(): Promise<void> {
    await this.keeping;
    await CoreOfflineSend.discard(ADDED_FILES, this.siteId, String(this.assign!.id));
  }

  private dropCopies(): void {
    if (this.loaded) {
      void this.forgetFiles();
    }
    void CoreFileUploader.clearTmpFiles(this.fields.flatMap(({ files }) => files));
  }

  private unblock(): void {
    if (this.assign) {
      CoreSync.unblockOperation(this.component, this.assign.id, 'edit', this.siteId);
      if (!this.isSaved) {
        // A connection that came back meanwhile found it blocked.
        void AddonModAssignSync.syncUnsent(this.assign.id, this.siteId);
      }
    }
  }

  private logView(): void {
    const { id, name } = this.assign!;
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'mod_assign_save_submission',
      name: Translate.instant('addon.mod_assign.subpagetitle', {
        contextname: name,
        subpage: Translate.instant('addon.mod_assign.editsubmission'),
      }),
      data: { id, category: 'assign' },
      url: `/mod/assign/view.php?action=editsubmission&id=${this.moduleId}`,
    });
  }
}
