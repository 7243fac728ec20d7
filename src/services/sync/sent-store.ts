import { CoreDb } from '@/services/db/db';
import type { CoreFormFile } from '@/services/files/file-helper';
import { nextMoment, pastMoment } from '@/services/util/moments';
import type { CoreOfflineEntry, SavedWork } from './offline-store';
import { SENT_TABLE, TABLE } from './offline-table';

/** What the site has taken, as screens show it. */
export interface SentWork<Data = unknown> extends CoreOfflineEntry<Data> {
  isSent: true;
  /** Under which it was sent; `id` is what the site calls it. */
  formerId: string;
  /** Since when the site has it, as `nextMoment` gave it. */
  sent: number;
}

interface Row {
  itemId: string;
  id: string;
  groupId: string;
  data: string;
  files: string;
  created: number;
  saved: number;
  version: string;
  answer: string;
  sent: number;
  isNew: number;
}

/** What was new when it was sent is so until the site has told of it, though it was changed since. */
const STORE = `insert into ${SENT_TABLE}
  (kind, itemId, id, groupId, data, files, created, saved, version, answer, sent, isNew)
  values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?) on conflict (kind, itemId) do update set
  data = excluded.data, files = excluded.files, saved = excluded.saved, version = excluded.version,
  answer = excluded.answer, sent = excluded.sent`;

/** Keeps what was sent until the site tells of it itself, for the things of one kind in one account. */
export class SentStore<Data> {
  constructor(
    private readonly siteId: string,
    private readonly kind: string,
  ) {}

  async put(entry: SavedWork<Data>, itemId: string, answer: unknown = null): Promise<void> {
    const { id, group, created, saved, version } = entry;
    const [data, files, text] = [entry.data, entry.files, answer].map((part) =>
      JSON.stringify(part ?? null),
    );
    const values = [this.kind, itemId, id, group, data, files, created, saved, version, text];
    await this.database.execute(STORE, [...values, nextMoment(), Number(itemId !== id)]);
  }

  /** In the order in which it was sent; of one group, or all. */
  async getAll(group?: string): Promise<SentWork<Data>[]> {
    const conditions = { kind: this.kind, ...(group !== undefined && { groupId: group }) };

    return this.find(conditions);
  }

  async get(itemId: string): Promise<SentWork<Data> | undefined> {
    return (await this.find({ kind: this.kind, itemId }))[0];
  }

  /** Deletes that version, unless another one was sent meanwhile. */
  async delete({ id: itemId, sent }: SentWork): Promise<void> {
    await this.database.deleteRecords(SENT_TABLE, { kind: this.kind, itemId, sent });
  }

  /** For what nobody has looked at since: its files would stay for ever. */
  async deleteBefore(moment: number): Promise<void> {
    await this.database.execute(`delete from ${SENT_TABLE} where kind = ? and sent < ?`, [
      this.kind,
      moment,
    ]);
  }

  /** All files of this kind that are still needed, those of unsent things included. */
  async getFiles(): Promise<CoreFormFile[]> {
    const { kind } = this;
    const read = (table: string) =>
      this.database.getRecords<{ files: string }>(table, { kind }, { fields: ['files'] });
    const rows = (await Promise.all([TABLE, SENT_TABLE].map(read))).flat();

    return rows.flatMap(({ files }) => JSON.parse(files) as CoreFormFile[]);
  }

  private async find(conditions: object): Promise<SentWork<Data>[]> {
    const options = { orderBy: ['sent'] };
    const rows = await this.database.getRecords<Row>(SENT_TABLE, { ...conditions }, options);

    return rows.map(toWork<Data>);
  }

  private get database() {
    return CoreDb.site(this.siteId);
  }
}

const toWork = <Data>({ itemId, id, groupId, data, files, answer, isNew, ...row }: Row) => ({
  ...{ created: row.created, saved: row.saved, version: row.version },
  id: itemId,
  formerId: id,
  group: groupId,
  data: JSON.parse(data) as Data,
  files: JSON.parse(files) as CoreFormFile[],
  problem: null,
  formerAnswer: JSON.parse(answer) ?? undefined,
  isSent: true as const,
  isNew: !!isNew,
  sent: pastMoment(row.sent),
});
