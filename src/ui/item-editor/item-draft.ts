import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import type { SiteChangeBase } from '@/services/sync/change-base.contract';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import { DRAFT_FILES as DRAFT_FILES_KIND } from '@/services/sync/offline-table';
import type { CoreAnyOfflineWork, CoreOfflineWork } from '@/services/sync/offline-work';
import { CoreText } from '@/services/text/text';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import {
  CoreEditorDrafts,
  type EditorDraft,
  type EditorDraftKey,
} from '../rich-text-editor/drafts';
import type { WithFiles } from './item-files';
import type { BuiltOn, VersionAside } from './versions';

/** An item as its form had it when it was last changed. */
export interface ItemDraft<Input> {
  /** Under which the item is sent. */
  id: string;
  /** Its files are kept beside. */
  input: Partial<Input>;
  /** What it has beside that when it is sent, as far as it takes that to be read. */
  data?: object;
  base: SiteChangeBase;
  builtOn?: BuiltOn<Partial<Input>>;
  /** The files that the site had then, and those that it may have from here. */
  formerFiles?: CoreFormFile[];
  /** Which of these somebody has taken out. */
  takenOut?: CoreFormFile[];
  /** What it is synchronised with, such as the id of an activity. */
  place?: string;
  /** Where new items of its kind are kept that are about the same. */
  besideName?: string;
  /** Whether somebody has saved another new item instead: then it is only offered. */
  isPutAside?: boolean;
  /** An older draft, which nobody has looked at yet. */
  aside?: VersionAside<Partial<Input>>;
  /** What has left a box, and may not be stored yet. */
  leaving?: KeptItem<Input>[];
}

export interface KeptItem<Input> {
  id: string;
  input: Partial<Input>;
  /** When the form had it, as `nextMoment` gave it. */
  time: number;
  /** It returns to its box once it is known what becomes of those after it. */
  isRefused?: boolean;
}

export type KeptItemDraft<Input> = ItemDraft<Input> & KeptItem<Input>;

/** The id of the item; where several of its fields have files, also to which they belong: the draft may be newer than these. */
type FilesOf = string | { id: string; fileFields: unknown };

/** The files of drafts. Nothing sends them, and it is the drafts that count. */
const DRAFT_FILES: CoreOfflineWork<FilesOf> = {
  name: DRAFT_FILES_KIND,
  isNoLoss: true,
  send: async () => undefined,
};

/** The files that belong to a draft; nothing where they are those of another one. */
function filesOf(id: string, kept?: { data: FilesOf; files: CoreFormFile[] }): WithFiles {
  const { data, files } = kept ?? {};
  const { fileFields } = Object(data) as WithFiles;
  const isOwn = id === (typeof data === 'object' ? data.id : data);

  return isOwn ? { files, ...(!!fileFields && { fileFields }) } : {};
}

/** What people have begun of one kind and never saved, by where it belongs: `about` of the editor, or else its place. */
export async function readBegun<Input>(
  { name }: { name: string },
  siteId: string,
): Promise<Map<string, Partial<Input>>> {
  const prefix = `${name} new `;
  const drafts = await CoreEditorDrafts.find(siteId, prefix);

  return new Map(
    drafts.flatMap(({ id, text }) => {
      const draft = CoreText.parseJSON<ItemDraft<Input>>(text);
      return draft ? [[id.slice(prefix.length), draft.input]] : [];
    }),
  );
}

/**
 * The names of drafts that changed what waited, and that was sent meanwhile: where the site's items have another form, nothing
 * leads to theirs any more. They belong beside new items of this name.
 */
export async function findStranded(
  work: CoreAnyOfflineWork,
  siteId: string,
  besideName: string,
): Promise<string[]> {
  const prefix = `${work.name} `;
  const drafts = await CoreEditorDrafts.find(siteId, prefix);
  const names = drafts.map(async ({ id: keyId, text }) => {
    const draft = CoreText.parseJSON<ItemDraft<object>>(text);
    const name = keyId.slice(prefix.length);
    const isHere = draft?.besideName === besideName && name !== besideName;
    // A change that waits leads to its draft.
    const waits = isHere && (await CoreOfflineSend.getEntry(work, siteId, draft.id));

    return isHere && !waits && (await CoreOfflineSend.getOutcome(work, siteId, draft.id))
      ? name
      : [];
  });

  return (await Promise.all(names)).flat();
}

/** What somebody has begun, as it would wait to be sent. Of the data, there is what the form knows. */
export interface BegunWork {
  work: CoreAnyOfflineWork;
  entry: Pick<CoreOfflineEntry, 'id' | 'group' | 'data' | 'files'>;
}

/** What was never saved, for those who show it without its form. */
export interface BegunItem extends BegunWork {
  /** Where its draft is kept. */
  key: EditorDraftKey;
}

/** The drafts of some kinds at one place, such as an activity, unless their form is open. */
export async function findBegun(
  works: CoreAnyOfflineWork[],
  siteId: string,
  place: string | number,
): Promise<BegunItem[]> {
  const drafts = await CoreEditorDrafts.find(siteId, '');
  const found: BegunItem[] = [];
  for (const { id: keyId, text, timemodified: time } of drafts) {
    const work = works.find(({ name }) => keyId.startsWith(`${name} `));
    const { id, input, data, ...draft } = (
      work ? CoreText.parseJSON(text, {}) : {}
    ) as ItemDraft<object>;
    const isHere = draft.place === String(place) && !openForms.has(`${siteId} ${keyId}`);
    if (work && isHere && !(await isSaved(work, siteId, { id, time }))) {
      const kept = await CoreOfflineSend.getEntry(DRAFT_FILES, siteId, keyId);
      const { files = [], ...fields } = filesOf(id, kept);
      const entry = { id, group: String(place), data: { ...input, ...fields, ...data }, files };
      found.push({ work, entry, key: { siteId, id: keyId } });
    }
  }

  return found;
}

/** For when somebody gives up what they had begun. */
export async function forgetBegun({ key }: BegunItem): Promise<void> {
  CoreEditorDrafts.delete(key);
  await CoreOfflineSend.drop(DRAFT_FILES, key.siteId, key.id);
}

/** Whether that version waits, or was sent. In this order, as one follows the other. */
export async function isSaved(
  work: CoreAnyOfflineWork,
  siteId: string,
  { id, time }: { id: string; time: number },
): Promise<boolean> {
  const last =
    (await CoreOfflineSend.getEntry(work, siteId, id)) ??
    (await CoreOfflineSend.getOutcome(work, siteId, id));

  return !!last && last.saved >= time;
}

/** Names what somebody has begun in an account and never saved. A page that ends too early leaves the drafts of what was sent. */
export async function nameUnsaved(siteId: string): Promise<string[]> {
  const drafts = await CoreEditorDrafts.find(siteId, '');
  const names = drafts.map(async ({ id: name, text, timemodified: time }) => {
    const { id = '' }: Partial<ItemDraft<object>> = Object(CoreText.parseJSON(text));
    const work = { name: name.split(' ', 1)[0] } as CoreAnyOfflineWork;

    return (await isSaved(work, siteId, { id, time })) ? [] : name;
  });

  return (await Promise.all(names)).flat();
}

/** Keeps the files of one draft: one change after the other, whichever form has it. */
export class DraftFileTasks extends CoreTaskQueue {
  /** What couldn't be kept, as on a device without room for a copy: it lies only where the form had it. */
  unkept?: { data: FilesOf; files: CoreFormFile[] };
}

const textOf = ({ files = [], fileFields }: WithFiles): string =>
  files.length ? JSON.stringify([files, fileFields]) : '';

/** The drafts that somebody is writing now. */
const openForms = new Set<string>();

/** Keeps the draft of one item on the device, whatever happens to the page or the browser. */
export class ItemDraftKeeper<Input extends object> {
  /** What is kept now. */
  private text = '';
  private files = '';

  constructor(
    private readonly key: EditorDraftKey,
    private readonly fileTasks = new DraftFileTasks(),
  ) {}

  /** Says that somebody writes it now, until they call the answer. */
  open(): () => void {
    const name = `${this.key.siteId} ${this.key.id}`;
    openForms.add(name);

    return () => openForms.delete(name);
  }

  async read(): Promise<KeptItemDraft<Input> | undefined> {
    const { siteId, id: keyId } = this.key;
    const kept = await this.findKept();
    if (!kept) {
      return undefined;
    }
    this.text = kept.text;
    const draft = CoreText.parseJSON<ItemDraft<Input>>(kept.text);
    if (!draft) {
      return undefined;
    }
    await this.settle();
    const { unkept } = this.fileTasks;
    const isUnkept = !!filesOf(draft.id, unkept).files;
    const stored = isUnkept ? unkept : await CoreOfflineSend.getEntry(DRAFT_FILES, siteId, keyId);
    const { files: there = [], ...fields } = filesOf(draft.id, stored);
    const files = await CoreFileUploader.copyFilesToEdit(there);
    // There may be room for them by now.
    this.files = isUnkept ? 'unkept' : textOf({ files, ...fields });
    // Somebody may have taken them all out in the last moment.
    const hasFiles = files.length && !('files' in draft.input);
    // On a full device, these may be older than the rest: nobody has taken out what they lack.
    const known = [...files, ...(draft.takenOut ?? [])];
    const isKnown = (file: CoreFormFile) =>
      !CoreFileUploader.getFilesToDelete([file], known).length;

    return {
      ...draft,
      formerFiles: draft.formerFiles?.filter(isKnown),
      input: { ...draft.input, ...(hasFiles && { files, ...fields }) },
      time: kept.timemodified,
    };
  }

  /** What is kept by now, maybe from another tab. */
  findKept(): Promise<EditorDraft | undefined> {
    return CoreUtils.ignoreErrors(CoreEditorDrafts.read(this.key));
  }

  /** Whether the draft is as it was left here: another form may have it by now. */
  async isUntouched(): Promise<boolean> {
    return ((await this.findKept())?.text ?? '') === this.text;
  }

  /** Gives up the draft, for an older one or none. What still stands in the form while its page goes isn't kept again. */
  forget(older?: ItemDraft<Input>): void {
    const { text, files } = this;
    this.change(older);
    Object.assign(this, { text, files });
  }

  keep(draft: ItemDraft<Input>): void {
    this.change(draft);
  }

  /** Deletes the draft: there is nothing to keep any more. */
  drop(): void {
    this.change();
  }

  /** Keeps what has changed, or deletes it. Its files go only if they may. */
  private change(draft?: ItemDraft<Input>, mayDropFiles?: Promise<boolean>): void {
    const { siteId, id } = this.key;
    const { files = [], fileFields } = (draft?.input ?? {}) as WithFiles;
    // Where somebody has taken out all files, those of the site don't come back.
    const without = files.length ? { files: undefined, fileFields: undefined } : {};
    const takenOut = CoreFileUploader.getFilesToDelete(draft?.formerFiles ?? [], files);
    const input = { ...draft?.input, ...without };
    const text = draft ? JSON.stringify({ ...draft, takenOut, input }) : '';
    if (text !== this.text) {
      this.text = text;
      if (text) {
        CoreEditorDrafts.save(this.key, text, '');
      } else {
        CoreEditorDrafts.delete(this.key);
      }
    }
    const fileNames = textOf({ files, fileFields });
    if (fileNames !== this.files) {
      this.files = fileNames;
      const item = draft?.id ?? '';
      const data = fileFields ? { id: item, fileFields } : item;
      const toKeep = { siteId, id, data, files: [...files], canSend: false };
      const keepFiles = async () => {
        // What can't be read is no file to go on with.
        await CoreFileUploader.waitForFiles(toKeep.files);
        if ((await mayDropFiles) === false) {
          return;
        }
        this.fileTasks.unkept = toKeep;
        await (fileNames
          ? CoreOfflineSend.run(DRAFT_FILES, toKeep)
          : CoreOfflineSend.drop(DRAFT_FILES, siteId, id));
        this.fileTasks.unkept = undefined;
      };
      void CoreUtils.ignoreErrors(this.fileTasks.run(keepFiles));
    }
  }

  /** Gives up the draft, since another one has it now. Both may have the same files, so they stay until that one keeps them. */
  giveTo(next: ItemDraftKeeper<Input>): void {
    this.change(
      undefined,
      next.settle().then(() => !next.fileTasks.unkept),
    );
  }

  /** Deletes the files of a form that is done with the draft, once they are kept. */
  async clearForm(files: CoreFormFile[]): Promise<void> {
    await this.settle();
    if (!this.fileTasks.unkept) {
      await CoreFileUploader.clearTmpFiles(files);
    }
  }

  /** Resolves once the files are kept, too. */
  async settle(): Promise<void> {
    await this.fileTasks.run(async () => {});
  }
}

/**
 * Offers what was begun as a new item with one that the site has by now. For items of which a person has only one: nobody
 * opens the form for a new one any more.
 */
export async function moveBegun<Input extends object>(
  work: CoreAnyOfflineWork,
  siteId: string,
  place: string | number,
  id: string,
): Promise<void> {
  const keeperOf = (item: string) =>
    new ItemDraftKeeper<Input>({ siteId, id: `${work.name} ${item}` });
  const keeper = keeperOf(`new ${place}`);
  const begun = await keeper.read();
  if (!begun || (await CoreOfflineSend.getOutcome(work, siteId, begun.id))) {
    return;
  }
  const { data, time } = begun;
  const { files = [], ...texts } = begun.input as { files?: CoreFormFile[] };
  // One without files takes none away from the other.
  const input = { ...texts, ...(files.length && { files }) } as Partial<Input>;
  const next = keeperOf(id);
  const draft = await next.read();
  next.keep(
    draft
      ? { ...draft, aside: { input, time, aside: draft.aside } }
      : {
          ...{ id, input, data, place: String(place), base: { timemodified: 0, editid: '' } },
          formerFiles: [],
        },
  );
  await next.settle();
  keeper.drop();
}
