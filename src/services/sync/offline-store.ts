import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import { cleanIfUnused, keepFromCleaning } from '@/platform/locks';
import { currentTurn } from '@/platform/tab-turn';
import { CoreFile } from '@/services/files/file';
import type { CoreFormFile } from '@/services/files/file-helper';
import { CoreFileUploader } from '@/services/files/file-uploader';
import { CoreLogger } from '@/services/util/logger';
import { TABLE as ANSWERS } from '@/services/sites/site-cache-table';
import { nextMoment, pastMoment } from '@/services/util/moments';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { type CoreLocalFile, CoreUtils } from '@/services/util/utils';
import { GIVEN_UP, OUTCOMES_TABLE, SENT_BEFORE, TABLE } from './offline-table';
import { type CoreSentFile, toSentFile } from './sent-file';
import { type OnItsWay, readSteps, type WriteStep } from './write-journal';

/** Something that somebody has written and the site doesn't have yet. */
export interface CoreOfflineEntry<Data = unknown> {
  /** Unique among things of its kind. */
  id: string;
  /** What it is synchronised with, such as its forum. */
  group: string;
  data: Data;
  /** Those of this device lie with the entry. */
  files: CoreFormFile[];
  /** When it was written first, in milliseconds. */
  created: number;
  /** When somebody has saved this version, as `nextMoment` gave it. What is in a draft since then isn't saved. */
  saved: number;
  /** Changes with whatever is sent. */
  version: string;
  /**
   * Why the site refused it, maybe in no words; it stays until it is changed, tried again or deleted. Or why a newer version
   * couldn't be stored, which is on its way: then nobody sends this one after it.
   */
  problem: string | null;
  /** Whether it was sent and no answer came (yet): the site may have it already. */
  isUncertain?: boolean;
  /** For a new item, what the site may have then: it may have been changed here since. */
  onItsWay?: OnItsWay<Data>;
  /** What the site has answered to a former version. */
  formerAnswer?: unknown;
  /** While it is uncertain: what the site has answered to other things of its kind lately. They aren't this one. */
  otherAnswers?: unknown[];
  /** Whether a former version of the app has sent it. It only waits until the site's answers have it. */
  wasSentBefore?: boolean;
  /** Whether it is on its way to a site that takes its time. Screens hear when that ends. */
  isBeingSent?: boolean;
  /** Whether this version leaves from this tab just now, whoever sends it. */
  isLeaving?: boolean;
}

/** What somebody has just saved. */
export type SavedWork<Data = unknown> = Omit<CoreOfflineEntry<Data>, 'problem'>;

/** What somebody has written, with its files. */
export type CoreWritten<Data> = Pick<SavedWork<Data>, 'data' | 'files'>;

interface Row {
  kind: string;
  id: string;
  groupId: string;
  data: string;
  files: string;
  created: number;
  saved: number | null;
  version: string;
  problem: string | null;
  steps: string;
}

/** A new version leaves alone what is known of the tries to send the former one. */
const STORE = `insert into ${TABLE} (kind, id, groupId, created, saved, version, data, files, steps)
  values (?, ?, ?, ?, ?, ?, ?, ?, ?) on conflict (kind, id) do update set groupId = excluded.groupId,
  saved = excluded.saved, data = excluded.data, files = excluded.files, version = excluded.version, problem = null`;

/** What became of a thing that was sent. */
export interface SentOutcome<Answer = unknown> {
  answer: Answer;
  /** How the site calls what it has made of it. */
  itemId: string;
  /** When somebody has saved the version that was sent. */
  saved: number;
  /** With which a change goes on with it. */
  editid?: string;
  /** With them, whatever comes later under the same id changes what the site has. */
  steps: (WriteStep | null)[];
}

interface OutcomeRow {
  id: string;
  itemId: string | null;
  answer: string;
  steps: string;
  saved: number | null;
  editid: string | null;
}

/** Drafts and links may name a thing by the id that it had here; for how long, in milliseconds. */
const KEEP_OUTCOMES = 100 * 86_400_000;
/** What was sent earlier is told from new things by its time. */
const LATELY = 3_600_000;

/** The unsent things of one kind, for one account, with their files. */
export class OfflineStore<Data> {
  private readonly changes = new CoreTaskQueue();
  /** The kind under which it is noted what was given up. */
  private readonly givenUp: string;
  private readonly folder: string;
  private cleaned?: Promise<void>;

  constructor(
    private readonly siteId: string,
    private readonly kind: string,
    /** Hears of what was deleted or refused. */
    private readonly onEnd: (id: string) => void = () => {},
  ) {
    this.givenUp = kind + GIVEN_UP;
    // Also while they go to another account, which stands behind their kind.
    this.folder = `sites/${siteId}/offline/${kind.split(' ', 1)}`;
  }

  async get(id: string): Promise<CoreOfflineEntry<Data> | undefined> {
    const row = await this.database.getRecord<Row>(TABLE, { kind: this.kind, id });

    return row && toEntry(row);
  }

  /** In the order in which they were written; of one group, or all. */
  async getAll(group?: string): Promise<CoreOfflineEntry<Data>[]> {
    const conditions = { kind: this.kind, ...(group !== undefined && { groupId: group }) };
    // Clocks may be set back, and two may come in one moment.
    const options = { orderBy: ['rowid'] };
    const rows = await this.database.getRecords<Row>(TABLE, conditions, options);

    this.cleaned ??= this.removeLeftovers().catch((error) =>
      CoreLogger.getInstance('OfflineStore').warn('Files of sent work still take space', error),
    );

    return this.addOtherAnswers(rows.map((row) => toEntry<Data>(row)));
  }

  /**
   * Stores an entry in place of a former version. Its files come first, and those of the former version go last. `isStored` is
   * asked in the last moment: another page may have done it.
   */
  put(
    entry: SavedWork<Data>,
    steps: (WriteStep | null)[],
    isStored = () => false,
  ): Promise<CoreOfflineEntry<Data>> {
    const turn = currentTurn();
    const store = async () => {
      const { id, group, data, created, saved, version } = entry;
      const former = await this.get(id);
      const formerFiles = former?.files ?? [];
      const { files } = await CoreFileUploader.copyFilesToUpload(
        this.folder,
        entry.files,
        formerFiles,
      );
      if (isStored() || (turn.aborted && (await this.isOvertaken(entry)))) {
        return { ...entry, files, problem: null };
      }
      try {
        const texts = [data, files, steps].map((value) => JSON.stringify(value));
        const values = [this.kind, id, group, created, saved, version, ...texts];
        await this.database.execute(STORE, values);
      } catch (error) {
        await CoreFileUploader.removeStoredFiles(files, [...entry.files, ...formerFiles]);
        throw error;
      }
      await this.removeFiles(formerFiles);

      return { ...entry, files, problem: null };
    };

    return this.changes.run(() => keepFromCleaning(this.folder, store));
  }

  /** Stores what a page had no time for, unless it got through after all. */
  async putLate(entry: SavedWork<Data>): Promise<void> {
    if (!(await this.isOvertaken(entry))) {
      await this.put(entry, (await this.getOutcome(entry.id))?.steps ?? []);
    }
  }

  /** Whether this version, or a later one, was stored, sent or given up by another page. */
  private async isOvertaken({ id, saved }: SavedWork<Data>): Promise<boolean> {
    const ends = [
      await this.get(id),
      await this.getOutcome(id),
      await this.getOutcome(id, this.givenUp),
    ];

    return ends.some((end) => end && end.saved >= saved);
  }

  /**
   * Deletes an entry, if wanted only with that version, or while its steps are these. Answers whether it was there. Files that an
   * answer on its way may name are left: they go with the next start, unless one does.
   */
  delete(
    id: string,
    { version, steps }: { version?: string; steps?: (WriteStep | null)[] } = {},
    leavesFiles = false,
  ): Promise<boolean> {
    return this.changes.run(async () => {
      const entry = await this.get(id);
      const conditions = {
        ...{ kind: this.kind, id },
        ...(version !== undefined && { version }),
        ...(steps && { steps: JSON.stringify(steps) }),
      };
      const isDeleted = !!(await this.database.deleteRecords(TABLE, conditions));
      if (isDeleted && !leavesFiles) {
        await this.removeFiles(entry?.files ?? []);
      }
      if (isDeleted) {
        this.onEnd(id);
      }

      return isDeleted;
    });
  }

  /** For answers of the site that name the files of something sent: those stay as long as one does. */
  async keepFiles(
    files: CoreFormFile[],
    nameThem: (files: CoreSentFile[]) => Promise<unknown>,
  ): Promise<void> {
    await keepFromCleaning(this.folder, async () => {
      // What can't wait here has left its files where they were picked.
      const kept = await this.changes.run(() =>
        CoreFileUploader.copyFilesToUpload(this.folder, files),
      );
      await nameThem(await Promise.all(kept.files.map(toSentFile)));
    });
  }

  /** Deletes what somebody has given up, like `delete`. A killed browser may bring back what a page had left behind of it. */
  async giveUp(id: string, only: { steps?: (WriteStep | null)[] } = {}): Promise<boolean> {
    const outcome = { answer: null, itemId: '', steps: [], saved: nextMoment() };
    // On a full device, too, people can give something up.
    await CoreUtils.ignoreErrors(this.noteSent(id, outcome, this.givenUp));

    return this.delete(id, only);
  }

  /**
   * Notes what the site has made of a thing. Comes before its entry is deleted, so that at any moment one of the two tells
   * that it isn't a mere draft any more.
   */
  async noteSent(id: string, outcome: SentOutcome, kind = this.kind): Promise<void> {
    const { answer = null, steps, ...others } = outcome;
    const sent = Date.now();
    const texts = { answer: JSON.stringify(answer), steps: JSON.stringify(steps) };
    const row = { kind, id, sent, ...others, ...texts };
    await this.database.insertRecord(OUTCOMES_TABLE, row);
    await this.database.execute(`delete from ${OUTCOMES_TABLE} where sent < ?`, [
      sent - KEEP_OUTCOMES,
    ]);
  }

  async getOutcome(id: string, kind = this.kind): Promise<SentOutcome | undefined> {
    return (await this.getOutcomes({ id, kind }))[0];
  }

  async getEditId(itemId: string): Promise<string | undefined> {
    const options = { orderBy: ['-sent'], limit: 1 };
    const conditions = { kind: this.kind, itemId };
    const [row] = await this.database.getRecords<OutcomeRow>(OUTCOMES_TABLE, conditions, options);

    return row?.editid ?? undefined;
  }

  /** The ids under which an item of the site was sent from here. */
  async getFormerIds(itemId: string): Promise<string[]> {
    return (await this.getOutcomes({ itemId })).map(({ id }) => id);
  }

  private async getOutcomes(
    conditions: Partial<OutcomeRow> & { kind?: string },
  ): Promise<(SentOutcome & { id: string })[]> {
    const rows = await this.database.getRecords<OutcomeRow>(OUTCOMES_TABLE, {
      kind: this.kind,
      ...conditions,
    });

    return rows.map(toOutcome);
  }

  async setProblem({ id, version }: CoreOfflineEntry, problem: string): Promise<void> {
    await this.database.updateRecords(TABLE, { problem }, { kind: this.kind, id, version });
    this.onEnd(id);
  }

  /** Nothing when that version isn't there any more. */
  async getSteps({ id, version }: CoreOfflineEntry): Promise<(WriteStep | null)[] | undefined> {
    const conditions = { kind: this.kind, id, version };
    const row = await this.database.getRecord<Row>(TABLE, conditions);

    return row && JSON.parse(row.steps);
  }

  /**
   * Answers false, and does nothing, when somebody else has changed the steps: another tab, which now sends it. With a new try,
   * what the site has refused before isn't refused any more.
   */
  async setSteps(id: string, steps: string, formerSteps: string): Promise<boolean> {
    const conditions = { kind: this.kind, id, steps: formerSteps };

    return !!(await this.database.updateRecords(TABLE, { steps, problem: null }, conditions));
  }

  /** Two things may say the same: what was sent before isn't what a later one may have become. */
  async addOtherAnswers(entries: CoreOfflineEntry<Data>[]): Promise<CoreOfflineEntry<Data>[]> {
    const first = entries.find(({ isUncertain, formerAnswer }) => isUncertain && !formerAnswer);
    if (!first) {
      return entries;
    }
    const outcomes = await this.database.select<Pick<OutcomeRow, 'id' | 'answer'>>(
      `select id, answer from ${OUTCOMES_TABLE} where kind = ? and sent > ?`,
      [this.kind, first.created - LATELY],
    );
    const answers = outcomes.map(({ id, answer }) => ({ id, answer: JSON.parse(answer) }));

    // Its own one may have come since the entry was read.
    return entries.map((entry) => ({
      ...entry,
      otherAnswers: answers.flatMap(({ id, answer }) => (id === entry.id ? [] : (answer ?? []))),
    }));
  }

  /** A browser that was closed at the wrong moment keeps files of work that was sent, or never stored. */
  private async removeLeftovers(): Promise<void> {
    await cleanIfUnused(this.folder, async (turn) => {
      const files = await CoreFile.getFilesBelow(this.folder);
      // After the turn, another tab may be storing work, which names its files last.
      if (!turn.aborted) {
        await this.removeFiles(files);
      }
    });
  }

  /** Deletes those that nothing needs any more: neither what waits, nor an answer of the site that names them. */
  private async removeFiles(files: CoreFormFile[]): Promise<void> {
    const own = files.filter((file) => CoreUtils.isFileEntry(file));
    if (own.length) {
      const users = await this.database.select<{ text: string }>(
        `select files as text from ${TABLE}
          union all select answer from ${ANSWERS} where instr(answer, ?)`,
        [this.folder],
      );
      const isUsed = ({ fullPath }: CoreLocalFile) =>
        users.some(({ text }) => text.includes(JSON.stringify(fullPath)));
      await CoreFileUploader.removeStoredFiles(own, own.filter(isUsed));
    }
  }

  private get database(): CoreDatabase {
    return CoreDb.site(this.siteId);
  }
}

const toOutcome = ({ id, itemId, answer, steps, saved }: OutcomeRow) => ({
  id,
  itemId: itemId ?? '',
  answer: JSON.parse(answer),
  steps: JSON.parse(steps),
  saved: pastMoment(saved ?? 0),
});

function toEntry<Data>({ groupId, data, files, steps, ...row }: Row): CoreOfflineEntry<Data> {
  const { id, created, saved, version, problem } = row;
  const writes = JSON.parse(steps) as (WriteStep | null)[];

  return {
    id,
    group: groupId,
    data: JSON.parse(data),
    files: JSON.parse(files),
    created,
    saved: pastMoment(saved ?? created),
    version,
    problem,
    ...readSteps<Data>(writes),
    ...(isSentBefore(writes.at(-1), version) && { wasSentBefore: true }),
  };
}

const isSentBefore = (step: WriteStep | null | undefined, version: string) =>
  step?.function === SENT_BEFORE && step.version === version;
