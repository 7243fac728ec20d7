import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';
import { CoreEvents } from '@/services/events/events';
import { CoreForms } from '@/services/util/forms';
import { CoreLogger } from '@/services/util/logger';
import { CoreTaskQueue } from '@/services/util/task-queue';

const TABLE = 'core_editor_drafts';
const SCHEMA: CoreDbSchema = {
  name: 'CoreEditorDrafts',
  version: 1,
  tables: [
    {
      name: TABLE,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'text', type: 'TEXT', notNull: true },
        { name: 'original', type: 'TEXT', notNull: true },
        { name: 'timemodified', type: 'INTEGER', notNull: true },
      ],
    },
  ],
};

export interface EditorDraft {
  text: string;
  /** The text that it was to replace. */
  original: string;
  /** In milliseconds. */
  timemodified: number;
}

/** Where a draft belongs. */
export interface EditorDraftKey {
  siteId: string;
  id: string;
}

/** Keeps what people write until its form was sent or given up, whatever happens to the page or the browser. */
@Injectable({ providedIn: 'root' })
export class CoreEditorDraftsProvider {
  private readonly queue = new CoreTaskQueue();
  /** The newest state of each draft that isn't stored yet; null to delete it. */
  private readonly waiting = new Map<string, EditorDraft | null>();
  private readonly formListeners = new WeakMap<Element, Set<() => void>>();

  constructor() {
    CoreEvents.onMultiple([CoreForms.SUBMITTED, CoreForms.CANCELLED], ({ form }) => {
      for (const element of [form, ...form.querySelectorAll('form, core-rich-text-editor')]) {
        this.formListeners.get(element)?.forEach((listener) => listener());
      }
    });
  }

  /** Calls back when the form was sent or given up. Forms tell so even after their editor is gone. */
  onFormEnd(form: Element, listener: () => void): void {
    this.formListeners.set(form, (this.formListeners.get(form) ?? new Set()).add(listener));
  }

  read({ siteId, id }: EditorDraftKey): Promise<EditorDraft | undefined> {
    return this.queue.run(async () =>
      (await this.database(siteId)).getRecord<EditorDraft>(TABLE, { id }),
    );
  }

  save(key: EditorDraftKey, text: string, original: string): void {
    this.change(key, { text, original, timemodified: Date.now() });
  }

  delete(key: EditorDraftKey): void {
    this.change(key, null);
  }

  /** Stores at once; while that takes its time, only the newest state waits. */
  private change({ siteId, id }: EditorDraftKey, draft: EditorDraft | null): void {
    const name = `${siteId} ${id}`;
    const isWaiting = this.waiting.has(name);
    this.waiting.set(name, draft);
    if (isWaiting) {
      return;
    }

    const write = async () => {
      const newest = this.waiting.get(name);
      this.waiting.delete(name);
      const db = await this.database(siteId);
      await (newest ? db.insertRecord(TABLE, { id, ...newest }) : db.deleteRecords(TABLE, { id }));
    };
    this.queue
      .run(write)
      .catch((error) =>
        CoreLogger.getInstance('CoreEditorDrafts').error('A draft was not stored', error),
      );
  }

  private database(siteId: string): Promise<CoreDatabase> {
    return CoreDb.applySchemas(CoreDb.site(siteId), [SCHEMA]);
  }
}

export const CoreEditorDrafts = makeSingleton(CoreEditorDraftsProvider);
