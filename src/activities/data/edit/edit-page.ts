import { NgComponentOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';

import { CoreActivityItemPage } from '@/course/module/items/activity-item-page';
import type { CoreGroupInfo } from '@/services/course/groups';
import { CoreErrorHelper } from '@/services/errors/error-helper';
import { CoreError } from '@/services/errors/errors';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { Translate } from '@/services/lang/translate';
import type { CorePageWithInput } from '@/services/navigation/leave-questions';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreDom } from '@/services/util/dom';
import { CoreWait } from '@/services/util/wait';
import { CoreInputErrorsComponent } from '@/ui/form-controls/input-errors';
import { CoreGroupSelectorComponent } from '@/ui/form-controls/group-selector';
import { CoreItemEditor } from '@/ui/item-editor/item-editor';
import { CoreItemFormComponent } from '@/ui/item-editor/item-form';
import { CoreItemComponent } from '@/ui/list/item';
import { CoreBesideList } from '@/ui/split-view/beside-list';
import { AddonModData } from '../data-service';
import { AddonModDataSync, ENTRY, filesOfField, newEntryId } from '../data-sync';
import type { AddonModDataRecord, AddonModDataValue } from '../data.contract';
import { titleOf } from '../search/find';
import { AddonModDataEntryForm, type AddonModDataFormField } from './entry-form';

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
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class AddonModDataEditPage extends CoreActivityItemPage implements CorePageWithInput {
  database?: AddonModDataRecord;

  readonly beside = new CoreBesideList();

  protected readonly provider = AddonModData;
  /** Nothing for a new entry. */
  protected readonly entryId = CoreNavigator.getRouteParam<string>('entryId');
  protected readonly form = new AddonModDataEntryForm();
  /** The groups to which a new entry can belong. */
  protected groupInfo?: CoreGroupInfo;
  protected readonly editor = new CoreItemEditor({
    form: this.form,
    work: ENTRY,
    sync: AddonModDataSync,
    createId: newEntryId,
    fill: ({ groupId, values, fileFields }) => ({ groupId, values, fileFields }),
    read: (id) => this.readEntry(id),
    save: (id, { files, ...input }, base) => {
      const { id: instance, fields } = this.database!;
      const contents = contentsOf(input.values);
      const changedFiles = fields
        .map((field) => field.id)
        .filter((fieldId) =>
          CoreFileUploader.areFileListDifferent(
            this.filesOnSite.get(fieldId) ?? [],
            filesOfField(fieldId, input.fileFields, files),
          ),
        );
      const title = titleOf(contents, fields);
      const data = { ...base, ...input, databaseId: instance, title, changedFiles };

      return AddonModDataSync.save(ENTRY, { id, instance, data, files }, (error) =>
        this.showReasons(CoreErrorHelper.getErrorMessageFromError(error)),
      );
    },
  });

  private filesOnSite = new Map<number, CoreFormFile[]>();
  /** What is wrong with fields, by their ids. */
  protected problems = new Map<number, string>();

  constructor() {
    super();
    // Saving leads there, also without a connection.
    void import('../entry/entry-page');
  }

  canLeave(): Promise<boolean> {
    return this.editor.canLeave();
  }

  protected async save(): Promise<void> {
    this.problems = this.findProblems();
    if (this.problems.size) {
      await CoreWait.nextTick();
      CoreDom.scrollToInputError(this.editor.element as HTMLElement);
      return;
    }
    const result = await this.editor.save();
    if (!result) {
      return;
    }
    if (this.entryId) {
      await CoreNavigator.back();
    } else {
      const id = result.state === 'sent' ? result.answer.entryid : this.editor.id();
      await this.openItem(String(id), { replace: true });
    }
  }

  protected async discard(): Promise<void> {
    if (await this.editor.discard()) {
      await this.beside.leave();
    }
  }

  protected async fetchContent(): Promise<void> {
    const { siteId, cmId, entryId } = this;
    const [database, groupInfo] = await Promise.all([
      AddonModData.getDatabase(cmId, { siteId }),
      AddonModData.getGroupInfo(cmId, siteId),
    ]);
    const { addgroups, timeavailable } = database;
    if (!entryId && !(timeavailable && addgroups.length)) {
      throw new CoreError(Translate.instant('addon.mod_data.cannotadd'));
    }
    if (this.database) {
      return;
    }
    this.database = database;
    this.form.build(database.fields);
    const groups = groupInfo.groups.filter(({ id }) => addgroups.includes(id));
    // Whoever writes for one group only has nothing to choose.
    this.groupInfo = entryId || groups.length < 2 ? undefined : { ...groupInfo, groups };
    const chosen = CoreNavigator.getRouteNumberParam('group') ?? 0;
    this.form.groupId.setValue(addgroups.includes(chosen) ? chosen : (addgroups[0] ?? 0));
    await this.editor.open(database.id, entryId);
    this.showReasons(this.editor.problem());
  }

  /** What people can mend before the site sees it, also without a connection. */
  private findProblems(): Map<number, string> {
    const found = this.form.fields.map(({ field, kind, control, files }) => {
      const { value } = control;
      const isEmpty = kind.hasFiles ? !files.length : !kind.textOf(value);
      const problem = field.required && isEmpty ? 'core.required' : kind.findProblem?.(value);

      return [field.id, problem && Translate.instant(problem)] as const;
    });

    return new Map(found.filter((one): one is [number, string] => !!one[1]));
  }

  /** The site names each field that it refuses, in a line of its own. */
  private showReasons(refusal?: string | null): void {
    const lines = refusal?.split('\n') ?? [];
    this.problems = new Map(
      this.form.fields.flatMap(({ field: { id, name } }) => {
        const line = lines.find((one) => one.startsWith(`${name}: `));
        return line ? [[id, line.slice(name.length + 2)]] : [];
      }),
    );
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
    this.filesOnSite = new Map(contents.map(({ fieldid, files }) => [fieldid, files]));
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

const contentsOf = (values: Record<number, AddonModDataValue>) =>
  Object.entries(values).map(([id, value]) => ({ fieldid: Number(id), value }));
