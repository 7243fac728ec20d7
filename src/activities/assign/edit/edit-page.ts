import { ChangeDetectionStrategy, Component, ElementRef, inject, OnInit } from '@angular/core';
import {
  FormControl,
  FormGroup,
  FormRecord,
  FormsModule,
  ReactiveFormsModule,
} from '@angular/forms';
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
import { CoreFile } from '@/services/files/file';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploaderHelper } from '@/services/files/file-uploader-helper';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import type { CoreSendResult } from '@/services/sync/offline-send';
import { CoreDom } from '@/services/util/dom';
import { CoreUtils } from '@/services/util/utils';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreFilesComponent } from '@/ui/files/files';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreFormatTextComponent } from '@/ui/format-text/format-text';
import { field } from '@/ui/item-editor/field';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { CoreTimerComponent } from '@/ui/timer/timer';
import type {
  AddonModAssignOwnData,
  AddonModAssignPlugin,
  AddonModAssignRecord,
  AddonModAssignStatus,
} from '../assign.contract';
import { ADDON_MOD_ASSIGN_COMPONENT, AddonModAssign } from '../assign-service';
import { AddonModAssignSync, SUBMISSION, type SubmissionWork } from '../assign-sync';
import { AddonModAssignContentComponent } from '../kinds/content';
import { AddonModAssignSubmissionDelegate, type AssignContents, isEmpty } from '../kinds/kinds';
import { AddonModAssignOwnDataComponent } from '../kinds/own-data';
import { getEndTime, startsClock } from '../submission/state';

interface AssignInput {
  /** By kind. */
  texts: Partial<Record<string, string | null>>;
  files: CoreFormFile[];
  /** Of the kinds with data of their own. */
  data: Partial<Record<string, AddonModAssignOwnData>>;
}

/** Where people write what they hand in, and add files. */
@Component({
  selector: 'page-addon-mod-assign-edit',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    AddonModAssignContentComponent,
    AddonModAssignOwnDataComponent,
    CoreAttachmentsComponent,
    CoreBackButton,
    CoreFilesComponent,
    CoreFormatTextComponent,
    CoreInputErrorsComponent,
    CoreItemFormComponent,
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
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModAssignEditPage implements CorePageWithInput, OnInit {
  title = Translate.instant('addon.mod_assign.editsubmission');
  loaded = false;
  assign?: AddonModAssignRecord;

  protected readonly component = ADDON_MOD_ASSIGN_COMPONENT;
  protected readonly moduleId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly courseId = CoreNavigator.getRouteNumberParam('courseId') ?? 0;
  protected readonly form = new FormGroup({
    texts: new FormRecord<FormControl<string | null>>({}),
    files: new FormControl<CoreFormFile[]>([], { nonNullable: true }),
    data: new FormRecord<FormControl<AddonModAssignOwnData>>({}),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: SUBMISSION,
    sync: AddonModAssignSync,
    // Everybody has one.
    createId: () => String(this.assign!.id),
    fill: (data) => this.inputOfUnsent(data),
    describe: (input) => ({ plugindata: this.toData(input).plugindata }),
    save: (_id, input, base) => this.send(input, base),
    read: async () => this.inputOfStatus(await this.readStatus()),
  });
  protected plugins: AddonModAssignPlugin[] = [];
  protected submissionStatement?: string;
  protected submissionStatementAccepted = false;
  /** What is missing shows from the first attempt to save on. */
  protected wasTried = false;
  protected timeLimitEndTime = 0;
  protected isTimeUp = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly siteId = CoreSites.getCurrentSiteId();

  async ngOnInit(): Promise<void> {
    try {
      await this.fetchAssignment();
    } catch (error) {
      await CoreNavigator.untilInSight(this.element);
      void CoreDomUtils.showErrorModal(error);
      await CoreNavigator.back();
    }
  }

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  async save(): Promise<void> {
    if (!this.editor.isChanged() && !this.editor.problem() && !this.newer) {
      await CoreNavigator.back();
      return;
    }
    const contents = this.toContents(this.form.getRawValue());
    if (this.submissionStatement && !this.submissionStatementAccepted) {
      this.wasTried = true;
      await CoreDom.scrollToInputError(this.editor.element as HTMLElement);
      void CoreDomUtils.showErrorModal('addon.mod_assign.acceptsubmissionstatement', true);
    } else if (isEmpty(contents)) {
      void CoreDomUtils.showErrorModal('addon.mod_assign.submissionempty', true);
    } else if ((await this.confirmUpload(contents)) && (await this.editor.save())) {
      await CoreNavigator.leavePage(this.element);
    }
  }

  /** What somebody has put on the site since the form was filled: others of a team, or the person on another device. */
  protected get newer(): AssignContents | undefined {
    const other = this.editor.other();

    return other?.kind === 'changed'
      ? this.toContents({ ...this.form.getRawValue(), ...other.input })
      : undefined;
  }

  private async fetchAssignment(): Promise<void> {
    const { siteId, form } = this;
    const assign = await AddonModAssign.getAssignment(this.moduleId, { siteId });
    this.title = assign.name || this.title;
    this.assign = assign;
    await AddonModAssignSubmissionDelegate.ready();
    let { lastattempt } = await this.readStatus();
    const canEdit = !!lastattempt?.canedit;
    if (canEdit && startsClock(assign, lastattempt!.submission)) {
      // Nobody's clock starts while they are elsewhere.
      await CoreNavigator.untilInSight(this.element);
      await AddonModAssign.startSubmission(assign, siteId);
      ({ lastattempt } = await this.readStatus());
    }
    const { plugins = assign.submissionplugins, timestarted } = lastattempt?.submission ?? {};
    this.plugins = plugins;
    for (const { type } of plugins.filter((plugin) => this.edits(plugin) === 'text')) {
      form.controls.texts.addControl(type, new FormControl<string | null>(null));
    }
    for (const { type } of plugins.filter(({ data }) => data)) {
      form.controls.data.addControl(type, field({}));
    }
    this.timeLimitEndTime = getEndTime(assign.timelimit, timestarted);
    const { requiresubmissionstatement, submissiondrafts, submissionstatement } = assign;
    this.submissionStatement =
      requiresubmissionstatement && !submissiondrafts ? submissionstatement : undefined;
    await this.editor.open(assign.id, String(assign.id));
    this.editor.allow(canEdit, 'addon.mod_assign.cannotedit');
    this.loaded = true;
    this.logView();
  }

  protected edits({ type }: AddonModAssignPlugin): 'text' | 'files' | undefined {
    return AddonModAssignSubmissionDelegate.getKind(type)?.edits;
  }

  private inputOfStatus({ lastattempt }: AddonModAssignStatus) {
    const { submission } = lastattempt ?? {};
    const plugins = submission?.plugins ?? this.plugins;

    return {
      ...this.toInput(AddonModAssignSubmissionDelegate.getContents(plugins)),
      timemodified: submission?.timemodified ?? 0,
    };
  }

  /** Work that was only handed in is that of the site. */
  private inputOfUnsent({ isRemoved, plugindata }: SubmissionWork): AssignInput | undefined {
    if (isRemoved) {
      const { submissionplugins } = this.assign!;
      return this.toInput(AddonModAssignSubmissionDelegate.getContents(submissionplugins));
    }

    return (
      plugindata &&
      this.toInput(AddonModAssignSubmissionDelegate.getUnsentContents(this.plugins, plugindata))
    );
  }

  private toInput(contents: AssignContents): AssignInput {
    const { texts, data } = this.form.controls;

    return {
      texts: Object.fromEntries(
        Object.keys(texts.controls).map((type) => [type, contents[type]?.text ?? null]),
      ),
      files: Object.values(contents).flatMap(({ files }) => files),
      data: Object.fromEntries(
        Object.keys(data.controls).map((type) => [type, contents[type]?.data ?? {}]),
      ),
    };
  }

  private toContents({ texts, files, data }: AssignInput): AssignContents {
    return Object.fromEntries(
      this.plugins.map((plugin) => [
        plugin.type,
        {
          text: texts[plugin.type] ?? null,
          files: this.edits(plugin) === 'files' ? [...files] : [],
          data: data[plugin.type],
        },
      ]),
    );
  }

  private toData(input: AssignInput) {
    return AddonModAssignSubmissionDelegate.toData(this.plugins, this.toContents(input));
  }

  private send(
    input: AssignInput,
    base: SiteChangeBase,
  ): Promise<CoreSendResult<void> | undefined> {
    const { id } = this.assign!;
    const { files, ...data } = this.toData(input);

    return AddonModAssignSync.save(SUBMISSION, {
      id: String(id),
      instance: id,
      siteId: this.siteId,
      data: { ...data, ...base, acceptstatement: this.submissionStatementAccepted },
      files,
    });
  }

  private readStatus(): Promise<AddonModAssignStatus> {
    return AddonModAssign.getSubmissionStatus(this.assign!, {
      siteId: this.siteId,
      readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
    });
  }

  /** Only files are worth a question. The device may still read them. */
  private async confirmUpload(contents: AssignContents): Promise<boolean> {
    const files = Object.values(contents).flatMap((content) => content.files);
    const own = files.filter((file) => CoreUtils.isFileEntry(file));
    if (!own.length) {
      return true;
    }
    const blobs = await CoreDomUtils.showOperationModals('core.loading', true, () =>
      Promise.all(own.map((file) => CoreFile.readFile(file))),
    );
    const size = blobs?.reduce((sum, blob) => sum + blob.size, 0);
    const asking = () => CoreFileUploaderHelper.confirmUploadFile(size!, true, true);

    return size ? CoreUtils.promiseWorks(asking()) : size === 0;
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
