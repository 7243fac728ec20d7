import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityEditorPage } from '@/course/module/items/activity-editor-page';
import type { CoreGroupInfo } from '@/services/course/groups';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreDom } from '@/services/util/dom';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreItemComponent } from '@/ui/list/item';
import { AddonModData } from '../data-service';
import { AddonModDataSync, canAddEntry, ENTRY, newEntryId } from '../data-sync';
import type { AddonModDataRecord } from '../data.contract';
import { isFilled } from '../fields/field-kind';
import { describe, titleOf } from '../search/find';
import { contentsOf, filesOfField } from '../written-entry';
import { AddonModDataEntryForm, type AddonModDataFormField } from './entry-form';

interface Content {
  database: AddonModDataRecord;
  /** The groups to which a new entry can belong. Nothing where there is only one. */
  groupInfo?: CoreGroupInfo;
}

/** Where somebody fills in a new entry, or changes one. */
@Component({
  selector: 'page-addon-mod-data-edit',
  templateUrl: './edit-page.html',
  styleUrl: './edit-page.scss',
  imports: [
    CoreGroupSelectorComponent,
    CoreInputErrorsComponent,
    CoreItemComponent,
    CoreItemFormComponent,
    IonButton,
    NgComponentOutlet,
    TranslatePipe,
  ],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class AddonModDataEditPage extends CoreActivityEditorPage<Content> {
  protected readonly provider = AddonModData;
  protected readonly itemId = CoreNavigator.getRouteParam<string>('entryId');
  protected readonly pathOf = String;
  protected readonly form = new AddonModDataEntryForm();
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: ENTRY,
    sync: AddonModDataSync,
    createId: newEntryId,
    fill: ({ groupId, values, fileFields, changedFiles }) => {
      this.changedFiles = changedFiles;
      return { groupId, values, fileFields };
    },
    describe: (input) => this.describe(input),
    read: (id) => this.readEntry(id),
    save: (id, { files, ...input }, base) => {
      const { id: instance } = this.content()!.database;
      if (!base.hasSameFiles) {
        this.changedFiles = this.findChangedFiles(input.fileFields, files);
      }
      const { changedFiles } = this;
      const texts = this.describe({ files, ...input });
      const data = { ...base, ...input, ...texts, databaseId: instance, changedFiles };

      return AddonModDataSync.save(ENTRY, { id, instance, data, files }, (error) =>
        this.showReasons(CoreErrorHelper.getErrorMessageFromError(error)),
      );
    },
  });

  /** What is wrong with fields, by their ids. */
  protected readonly problems = signal(new Map<number, string>());
  /** The fields whose files were changed by what was saved last: the site may have those, though its answer got lost. */
  private changedFiles: number[] = [];

  protected get fields(): AddonModDataFormField[] {
    // Whatever fills the form may give its fields other files.
    this.editor.input();

    return this.form.fields;
  }

  constructor() {
    super();
    // Saving leads there, also without a connection.
    void import('../entry/entry-page');
  }

  protected override async save(): Promise<void> {
    this.problems.set(this.findProblems());
    if (this.problems().size) {
      await CoreDom.scrollToInputError(this.editor.element as HTMLElement);
      return;
    }
    await super.save();
    if (this.problems().size) {
      await CoreDom.scrollToInputError(this.editor.element as HTMLElement);
    }
  }

  protected async fetchContent(): Promise<Content> {
    const { siteId, cmId, itemId } = this;
    const [database, groupInfo] = await Promise.all([
      AddonModData.getDatabase(cmId, { siteId }),
      AddonModData.getGroupInfo(cmId, siteId),
    ]);
    if (!this.form.fields.length) {
      this.buildForm(database);
    }
    await this.openEditor(database.id, canAddEntry(database), 'addon.mod_data.cannotadd');
    if (!this.problems().size) {
      this.showReasons(this.editor.problem());
    }
    const groups = groupInfo.groups.filter(({ id }) => database.addgroups.includes(id));
    const canChoose = !itemId && groups.length > 1;

    return { database, groupInfo: canChoose ? { ...groupInfo, groups } : undefined };
  }

  private describe({ files, ...input }: ReturnType<AddonModDataEntryForm['getRawValue']>) {
    const fields = this.form.fields.map(({ field }) => field);
    const contents = contentsOf(input, files);

    return { title: titleOf(contents, fields), text: describe(contents, fields) };
  }

  /** The fields that have other files than on the site. */
  private findChangedFiles(fileFields: number[], files: CoreFormFile[]): number[] {
    const { onSite = {} } = this.editor;
    const isChanged = (id: number) =>
      this.changedFiles.includes(id) ||
      CoreFileUploader.areFileListDifferent(
        filesOfField(id, onSite.fileFields ?? [], onSite.files ?? []),
        filesOfField(id, fileFields, files),
      );

    return this.form.fields.map(({ field }) => field.id).filter(isChanged);
  }

  private buildForm({ addgroups, fields }: AddonModDataRecord): void {
    this.form.build(fields);
    const chosen = CoreNavigator.getRouteNumberParam('group') ?? 0;
    this.form.groupId.setValue(addgroups.includes(chosen) ? chosen : (addgroups[0] ?? 0));
  }

  /** What people can mend before the site sees it, also without a connection. */
  private findProblems(): Map<number, string> {
    const { values } = this.form.getRawValue();
    const found = this.form.fields.map(({ field, kind, files }) => {
      const value = values[field.id];
      const isMissing = field.required && !isFilled(kind, { value, files });
      const problem = isMissing ? 'addon.mod_data.missing' : kind.findProblem?.(value);

      return [field.id, problem && Translate.instant(problem)] as const;
    });

    return new Map(found.filter((one): one is [number, string] => !!one[1]));
  }

  /** The site names each field that it refuses, in a line of its own. */
  private showReasons(refusal?: string | null): void {
    const lines = refusal?.split('\n') ?? [];
    const reasons = this.form.fields.flatMap(({ field: { id, name } }) => {
      const line = lines.find((one) => one.startsWith(`${name}: `));
      return line ? [[id, line.slice(name.length + 2)] as const] : [];
    });
    this.problems.set(new Map(reasons));
  }

  /** The entry as the site has it now, to be changed. */
  private async readEntry(id: string) {
    const entryId = Number(id);
    if (entryId < 0) {
      return undefined;
    }
    const { entry } = await AddonModData.getEntry(this.cmId, entryId, {
      siteId: this.siteId,
      readingStrategy: CoreSitesReadingStrategy.SERVER_FIRST,
    });
    if (!entry.canedit) {
      throw new CoreError(Translate.instant('addon.mod_data.cannotedit'));
    }
    const { contents, groupid: groupId, timemodified } = entry;
    const contentIn = ({ field }: AddonModDataFormField) =>
      contents.find(({ fieldid }) => fieldid === field.id);

    return {
      groupId,
      values: Object.fromEntries(
        this.form.fields.map((one) => [one.field.id, contentIn(one)?.value ?? one.kind.empty]),
      ),
      files: this.form.fields.flatMap((one) => contentIn(one)?.files ?? []),
      fileFields: this.form.fields.flatMap((one) =>
        (contentIn(one)?.files ?? []).map(() => one.field.id),
      ),
      timemodified,
    };
  }
}
