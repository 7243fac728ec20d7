import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDb } from '@/services/db/db';
import { CoreEvents } from '@/services/events/events';
import { CoreText } from '@/services/text/text';
import { CoreForms } from '@/services/util/forms';
import { CoreLogger } from '@/services/util/logger';
import { nextMoment, pastMoment } from '@/services/util/moments';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import { TABLE } from './drafts-table';

export interface EditorDraft {
  text: string;
  /** The text that it was to replace. */
  original: string;
  /** In milliseconds. */
  timemodified: number;
}

/** The newest state of a draft. */
interface DraftChange extends EditorDraft {
  isDeleted?: boolean;
}

/** Where a draft belongs. */
export interface EditorDraftKey {
  siteId: string;
  id: string;
}

/** The beginning of the names under which drafts wait outside the database. */
const LEFT_BEHIND = 'editor_draft';

/** Keeps what people write until its form was sent or given up, whatever happens to the page or the browser. */
@Injectable({ providedIn: 'root' })
export class CoreEditorDraftsProvider {
  private readonly queue = new CoreTaskQueue();
  /** What isn't stored yet. */
  private readonly unstored = new Map<string, DraftChange>();
  private readonly formListeners = new WeakMap<Element, Set<() => void>>();

  constructor() {
    CoreEvents.onMultiple([CoreForms.SUBMITTED, CoreForms.CANCELLED], ({ form }) => {
      for (const element of [form, ...form.querySelectorAll('form, core-rich-text-editor')]) {
        this.formListeners.get(element)?.forEach((listener) => listener());
      }
    });
    // A page that is being closed has no time left for the database.
    for (const [target, event] of [
      [window, 'pagehide'],
      [document, 'visibilitychange'],
    ] as const) {
      target.addEventListener(event, () => this.unstored.forEach(leaveBehind));
    }
  }

  /** Calls back when the form was sent or given up. Forms tell so even after their editor is gone. */
  onFormEnd(form: Element, listener: () => void): void {
    this.formListeners.set(form, (this.formListeners.get(form) ?? new Set()).add(listener));
  }

  read(key: EditorDraftKey): Promise<EditorDraft | undefined> {
    return this.queue.run(async () => {
      const name = nameOf(key);
      const stored = await this.readStored(key);
      // One that can't be read is none: it keeps nobody from their form.
      const leftBehind = CoreText.parseJSON<DraftChange | null>(localStorage.getItem(name));
      // Browsers that are killed bring back what was removed there up to some minutes before.
      const isNews = !!leftBehind && leftBehind.timemodified > (stored?.timemodified ?? 0);
      if (isNews && !(await CoreUtils.promiseWorks(store(key, leftBehind)))) {
        // The device is full: it stays where it is.
        return leftBehind.isDeleted ? undefined : leftBehind;
      }
      localStorage.removeItem(name);

      return isNews ? this.readStored(key) : stored;
    });
  }

  private async readStored({ siteId, id }: EditorDraftKey): Promise<EditorDraft | undefined> {
    const draft = await CoreDb.site(siteId).getRecord<EditorDraft>(TABLE, { id });
    pastMoment(draft?.timemodified ?? 0);

    return draft;
  }

  /** All drafts of an account whose ids begin like this. */
  async find(siteId: string, prefix: string): Promise<(EditorDraft & { id: string })[]> {
    const start = nameOf({ siteId, id: '' });
    const leftBehind = Object.keys(localStorage)
      .filter((name) => name.startsWith(start + prefix))
      .map((name) => name.slice(start.length));
    // On a full device, they stay there.
    const left = await Promise.all(
      leftBehind.map(async (id) => ({ id, draft: await this.read({ siteId, id }) })),
    );
    const stored = await this.queue.run(() =>
      CoreDb.site(siteId).getRecords<EditorDraft & { id: string }>(TABLE),
    );

    return [
      ...stored.filter(({ id }) => id.startsWith(prefix) && !leftBehind.includes(id)),
      ...left.flatMap(({ id, draft }) => (draft ? [{ ...draft, id }] : [])),
    ];
  }

  save(key: EditorDraftKey, text: string, original: string): void {
    this.change(key, { text, original });
  }

  delete(key: EditorDraftKey): void {
    this.change(key, { text: '', original: '', isDeleted: true });
  }

  /** Stores at once; while that takes its time, only the newest state waits. */
  private change(key: EditorDraftKey, change: Omit<DraftChange, 'timemodified'>): void {
    const { unstored } = this;
    const name = nameOf(key);
    const isWaiting = unstored.has(name);
    unstored.set(name, { ...change, timemodified: nextMoment() });
    if (!isWaiting) {
      void this.queue.run(() => storeNewest(key, unstored));
    }
  }
}

export const CoreEditorDrafts = makeSingleton(CoreEditorDraftsProvider);

const nameOf = ({ siteId, id }: EditorDraftKey) => `${LEFT_BEHIND} ${siteId} ${id}`;

/** Gets what waits from its caller: by the time that it is stored, the accessor may lead to another instance, as in tests. */
async function storeNewest(key: EditorDraftKey, unstored: Map<string, DraftChange>): Promise<void> {
  const name = nameOf(key);
  let draft = unstored.get(name)!;
  try {
    await store(key, draft);
    while (draft !== unstored.get(name)) {
      draft = unstored.get(name)!;
      await store(key, draft);
    }
    localStorage.removeItem(name);
  } catch (error) {
    CoreLogger.getInstance('CoreEditorDrafts').error('A draft was not stored', error);
    leaveBehind(unstored.get(name)!, name);
  } finally {
    unstored.delete(name);
  }
}

async function store(
  { siteId, id }: EditorDraftKey,
  { isDeleted, ...draft }: DraftChange,
): Promise<void> {
  const db = CoreDb.site(siteId);
  await (isDeleted ? db.deleteRecords(TABLE, { id }) : db.insertRecord(TABLE, { id, ...draft }));
}

/** Where the next page finds it, unless the account has left the device. */
function leaveBehind(draft: DraftChange, name: string): void {
  if (CoreDb.isRemoved(name.split(' ')[1])) {
    return;
  }
  try {
    localStorage.setItem(name, JSON.stringify(draft));
  } catch {
    // No room for a text of this length: the database may still get it.
  }
}
