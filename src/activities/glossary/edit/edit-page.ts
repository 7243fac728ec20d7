import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityItemPage } from '@/course/module/items/activity-item-page';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreText } from '@/services/text/text';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { AddonModGlossary } from '../glossary-service';
import { AddonModGlossarySync, ENTRY, newEntryId, siteIdOf } from '../glossary-sync';
import type { AddonModGlossaryRecord } from '../glossary.contract';

/** Where somebody writes a new entry, or changes one. */
@Component({
  selector: 'page-addon-mod-glossary-edit',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    CoreAttachmentsComponent,
    CoreItemComponent,
    CoreItemFormComponent,
    CoreRichTextEditorComponent,
    IonButton,
    IonInput,
    IonSelect,
    IonSelectOption,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModGlossaryEditPage extends CoreActivityItemPage implements CorePageWithInput {
  glossary?: AddonModGlossaryRecord;

  readonly beside = new CoreBesideList();

  protected readonly provider = AddonModGlossary;
  /** Nothing for a new entry. */
  protected readonly slug = CoreNavigator.getRouteParam<string>('entrySlug');
  protected readonly form = new FormGroup({
    concept: field(''),
    definition: new FormControl<string | null>(null),
    categoryid: field(0),
    aliases: field(''),
    files: field<CoreFormFile[]>([]),
  });
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: ENTRY,
    sync: AddonModGlossarySync,
    createId: newEntryId,
    fill: ({ concept, definition, categoryid, aliases }) => ({
      concept,
      definition,
      categoryid,
      aliases: aliases.join(', '),
    }),
    read: (id) => this.readEntry(id),
    save: (id, { concept, definition, categoryid, aliases, files }, base) =>
      AddonModGlossarySync.save(ENTRY, {
        id,
        instance: this.glossary!.id,
        data: {
          ...base,
          glossaryid: this.glossary!.id,
          concept: concept.trim(),
          definition: CoreText.formatHtmlLines(definition!),
          categoryid,
          aliases: aliases
            .split(',')
            .map((alias) => alias.trim())
            .filter(Boolean),
          hasSameFiles: !CoreFileUploader.areFileListDifferent(this.filesOnSite, files),
        },
        files,
      }),
  });

  private filesOnSite: CoreFormFile[] = [];

  constructor() {
    super();
    // Saving leads there, also without a connection.
    void import('../entry/entry-page');
  }

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  protected async save(): Promise<void> {
    const result = await this.editor.save();
    if (!result) {
      return;
    }
    if (this.slug) {
      await CoreNavigator.back();
    } else {
      const slug = result.state === 'sent' ? result.answer.entryid : this.editor.id();
      await this.openItem(`entry/${slug}`, { replace: true });
    }
  }

  protected async discard(): Promise<void> {
    if (await this.editor.discard()) {
      await this.beside.leave();
    }
  }

  protected async fetchContent(): Promise<void> {
    const { siteId, cmId, slug } = this;
    const glossary = await AddonModGlossary.getGlossary(cmId, { siteId });
    if (!slug && !glossary.canadd) {
      throw new CoreError(Translate.instant('addon.mod_glossary.cannotadd'));
    }
    if (!this.glossary) {
      this.glossary = glossary;
      await this.editor.open(glossary.id, slug);
    }
  }

  /** The entry as the site has it now, to be changed. */
  private async readEntry(slug: string) {
    const id = siteIdOf(slug);
    if (!id) {
      return undefined;
    }
    const { entry } = await AddonModGlossary.getEntry(id, {
      siteId: this.siteId,
      readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
    });
    if (!entry.canedit) {
      throw new CoreError(Translate.instant('addon.mod_glossary.cannotedit'));
    }
    const { concept, definition, categoryid, aliases, attachments, timemodified } = entry;
    this.filesOnSite = attachments;

    return {
      concept,
      definition,
      categoryid,
      aliases: aliases.join(', '),
      files: [...attachments],
      timemodified,
    };
  }
}

const field = <Value>(value: Value) => new FormControl(value, { nonNullable: true });
