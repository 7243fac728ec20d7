import {
  ChangeDetectionStrategy,
  Component,
  DoCheck,
  ElementRef,
  OnDestroy,
  viewChild,
} from '@angular/core';
import { FormControl, FormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonContent } from '@ionic/angular/ion-content';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { TranslatePipe } from '@ngx-translate/core';

import { InputDraft } from '@/course/module/input-draft';
import { CoreCoursePageLoad } from '@/course/page-load';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import { CoreSync, unsentMark } from '@/services/sync/sync';
import { CoreText } from '@/services/text/text';
import { CoreForms } from '@/services/util/forms';
import { CoreInputState } from '@/services/util/input-state';
import { CoreBackButton } from '@/ui/back-button/back-button';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreLoadErrorComponent } from '@/ui/load-error/load-error';
import { CoreLoadingComponent } from '@/ui/loading/loading';
import { CoreNoticeComponent } from '@/ui/notice/notice';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { AddonModGlossary } from '../glossary-service';
import { AddonModGlossarySync, ENTRY_CHANGE, NEW_ENTRY, newEntryId } from '../glossary-sync';
import type { AddonModGlossaryRecord } from '../glossary.contract';
import { type AddonModGlossaryShownEntry, getUnsentEntries, slugOf } from '../shown-entry';

/** Where somebody adds an entry, or changes one. */
@Component({
  selector: 'page-addon-mod-glossary-edit',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreBackButton,
    CoreLoadErrorComponent,
    CoreLoadingComponent,
    CoreNoticeComponent,
    CoreRichTextEditorComponent,
    FormsModule,
    IonButton,
    IonButtons,
    IonContent,
    IonHeader,
    IonInput,
    IonSelect,
    IonSelectOption,
    IonTitle,
    IonToolbar,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModGlossaryEditPage
  extends CoreCoursePageLoad
  implements CorePageWithInput, DoCheck, OnDestroy
{
  glossary?: AddonModGlossaryRecord;
  /** The entry that is changed; nothing for a new one. */
  entry?: AddonModGlossaryShownEntry;
  /** All but the files and the definition. */
  fields = { concept: '', aliases: '', categoryid: 0 };
  files: CoreFormFile[] = [];
  readonly definition = new FormControl<string | null>(null);

  protected readonly component = AddonModGlossary.component;
  protected readonly cmId = CoreNavigator.getRouteNumberParam('cmId') ?? 0;
  protected readonly slug = CoreNavigator.getRouteParam<string>('entrySlug') ?? 'new';

  private readonly siteId = CoreSites.getCurrentSiteId();
  private readonly formElement = viewChild<ElementRef<HTMLElement>>('formElement');
  private readonly input = new CoreInputState(() =>
    this.glossary
      ? { ...this.fields, definition: this.definition.value, files: this.files }
      : undefined,
  );
  /** The editor keeps the definition by itself. */
  private readonly draft = new InputDraft(() => ({
    siteId: this.siteId,
    id: `mod_glossary_entry ${this.cmId} ${this.slug}`,
  }));
  /** What the synchronisation leaves alone meanwhile. */
  private syncId?: string;

  ngDoCheck(): void {
    this.input.follow();
    this.draft.follow(this.input.isChanged ? this.fields : undefined);
  }

  ngOnDestroy(): void {
    this.input.end();
    void CoreFileUploader.clearTmpFiles(this.files);
    if (this.syncId) {
      CoreSync.unblockOperation(this.component, this.syncId, '', this.siteId);
      void AddonModGlossarySync.syncUnsent(this.glossary!.id, this.siteId);
    }
  }

  async canLeave(): Promise<boolean> {
    await this.input.canLeave();
    this.draft.end();
    CoreForms.triggerFormCancelledEvent(this.formElement()?.nativeElement, this.siteId);

    return true;
  }

  protected get canSave(): boolean {
    return !!this.fields.concept.trim() && !!this.definition.value;
  }

  protected async save(): Promise<void> {
    if (!this.canSave) {
      return;
    }
    const result = await (this.entry && !this.entry.unsent ? this.change() : this.add());
    if (result) {
      this.input.noteSaved();
      this.draft.end();
      const form = this.formElement()?.nativeElement;
      CoreForms.triggerFormSubmittedEvent(form, result.state === 'sent', this.siteId);
      await CoreNavigator.back();
    }
  }

  protected async fetchContent(): Promise<void> {
    const { siteId, slug } = this;
    const glossary = await AddonModGlossary.getGlossary(this.cmId, { siteId });
    if (slug !== 'new') {
      await this.fill(glossary);
    } else if (!glossary.canadd) {
      throw new CoreError(Translate.instant('addon.mod_glossary.cannotadd'));
    }
    this.glossary = glossary;
    this.input.noteSaved();
    this.fields = (await this.draft.read(this.fields)) ?? this.fields;
  }

  protected async invalidateContent(): Promise<void> {
    await AddonModGlossary.invalidateContent(this.cmId, undefined, this.siteId);
  }

  private add() {
    const glossaryid = this.glossary!.id;
    const timecreated = this.entry?.unsent?.data.timecreated ?? Date.now();

    return AddonModGlossarySync.save(NEW_ENTRY, {
      id: newEntryId({ glossaryid, timecreated }),
      instance: glossaryid,
      data: { glossaryid, timecreated, ...this.getData() },
      files: this.files,
    });
  }

  private change() {
    const { id, attachments } = this.entry!;
    const hasNewFiles = CoreFileUploader.areFileListDifferent(attachments, this.files);

    return AddonModGlossarySync.save(ENTRY_CHANGE, {
      id: String(id),
      instance: this.glossary!.id,
      data: { entryid: id, hasNewFiles, ...this.getData() },
      files: hasNewFiles ? this.files : [],
      canStore: false,
    });
  }

  private getData() {
    const { concept, aliases, categoryid } = this.fields;

    return {
      concept: concept.trim(),
      definition: CoreText.formatHtmlLines(this.definition.value!),
      aliases: aliases
        .split(',')
        .map((alias) => alias.trim())
        .filter(Boolean),
      categoryid,
    };
  }

  /** Puts an entry into the form. From now on, the synchronisation leaves it alone. */
  private async fill(glossary: AddonModGlossaryRecord): Promise<void> {
    const { siteId, slug } = this;
    if (slug.startsWith('new-')) {
      const timecreated = Number(slug.slice('new-'.length));
      const id = newEntryId({ glossaryid: glossary.id, timecreated });
      this.syncId = unsentMark(NEW_ENTRY, id);
      CoreSync.blockOperation(this.component, this.syncId, '', siteId);
      await AddonModGlossarySync.waitForSync(glossary.id, siteId);
    }
    const all = [...(await getUnsentEntries(glossary.id, siteId)), ...glossary.entries];
    const entry = all.find((other) => slugOf(other) === slug);
    if (!entry?.canedit) {
      throw new CoreError(Translate.instant('addon.mod_glossary.entrygone'));
    }
    const { concept, aliases, categoryid, attachments } = entry;
    this.entry = entry;
    this.fields = { concept, aliases: aliases.join(', '), categoryid };
    this.files = await CoreFileUploader.copyFilesToEdit(attachments);
    this.definition.setValue(entry.definition);
  }
}
