import { ChangeDetectionStrategy, Component } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import { IonInput } from '@ionic/angular/ion-input';
import { IonSelect } from '@ionic/angular/ion-select';
import { IonSelectOption } from '@ionic/angular/ion-select-option';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreWrittenEditorPage } from '@/course/module/items/written-editor-page';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreText } from '@/services/text/text';
import { CoreAttachmentsComponent } from '@/ui/files/attachments';
import { field } from '@/ui/item-editor/field';
import { CoreItemButtonsComponent } from '@/ui/item-editor/item-buttons';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreRichTextEditorComponent } from '@/ui/rich-text-editor/rich-text-editor';
import { AddonModGlossarySync, ENTRY } from '../glossary-sync';
import type { AddonModGlossaryEntryText } from '../glossary.contract';
import { AddonModGlossaryEntriesSource } from '../index/entries-source';

interface AddonModGlossaryInput {
  concept: string;
  definition: string | null;
  categoryid: number;
  /** With commas between them. */
  aliases: string;
}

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
export class AddonModGlossaryEditPage extends CoreWrittenEditorPage<AddonModGlossaryEntriesSource> {
  protected readonly source = new AddonModGlossaryEntriesSource(this.courseId, this.cmId);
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
    fill: inputOf,
    describe: (input) => textOf(input),
    read: (id) => this.readEntry(id),
    save: (id, { files, ...input }, base) =>
      AddonModGlossarySync.save(ENTRY, {
        id,
        instance: this.content()!.id,
        data: {
          ...base,
          glossaryid: this.content()!.id,
          ...textOf(input),
        },
        files,
      }),
  });

  private async readEntry(slug: string) {
    const entry = await this.readOnSite(slug);

    return (
      entry && {
        ...inputOf(entry),
        files: [...entry.attachments],
        timemodified: entry.timemodified,
      }
    );
  }
}

const inputOf = ({ concept, definition, categoryid, aliases }: AddonModGlossaryEntryText) => ({
  ...{ concept, definition, categoryid },
  aliases: aliases.join(', '),
});

const textOf = ({ concept, definition, categoryid, aliases }: AddonModGlossaryInput) => ({
  concept: concept.trim(),
  definition: CoreText.formatHtmlLines(definition ?? ''),
  categoryid,
  aliases: aliases
    .split(',')
    .map((alias) => alias.trim())
    .filter(Boolean),
});
