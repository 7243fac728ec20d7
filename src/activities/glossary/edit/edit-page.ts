import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityEditorPage } from '@/course/module/items/activity-editor-page';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { newItemId, siteIdOf } from '@/services/sync/item-ids';
import { CoreText } from '@/services/text/text';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { field } from '@/ui/item-editor/field';
import { CoreItemButtonsComponent } from '@/ui/item-editor/item-buttons';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { AddonModGlossary } from '../glossary-service';
import { AddonModGlossarySync, ENTRY, entryPath } from '../glossary-sync';
import type { AddonModGlossaryRecord } from '../glossary.contract';

/** Where somebody writes a new entry, or changes one. */
@Component({
  selector: 'page-addon-mod-glossary-edit',
  templateUrl: './edit-page.html',
  imports: [
    CoreAttachmentsComponent,
    CoreItemButtonsComponent,
    CoreItemComponent,
    CoreItemFormComponent,
    CoreRichTextEditorComponent,
    IonInput,
    IonSelect,
    IonSelectOption,
    ReactiveFormsModule,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModGlossaryEditPage extends CoreActivityEditorPage<AddonModGlossaryRecord> {
  protected readonly provider = AddonModGlossary;
  protected readonly pathOf = entryPath;
  protected readonly itemId = CoreNavigator.getRouteParam<string>('entrySlug');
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
    createId: newItemId,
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
        instance: this.content()!.id,
        data: {
          ...base,
          glossaryid: this.content()!.id,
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

  protected async fetchContent(): Promise<AddonModGlossaryRecord> {
    const glossary = await AddonModGlossary.getGlossary(this.cmId, { siteId: this.siteId });
    await this.openEditor(glossary.id, glossary.canadd);

    return glossary;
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
