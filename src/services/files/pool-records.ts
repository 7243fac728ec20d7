import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import type { CoreDbSchema } from '@/services/db/schema';
import { Gathering } from './gathering';

/** A file of a site that lies on this device, whole. */
export interface PoolFile {
  /** The same for all revisions of the file. */
  id: string;
  /** Where it came from, with its revision and without keys. */
  url: string;
  /** Of a package: its folder. Small files may lie in a pack. */
  path: string;
  size: number;
  /** When it last changed on the site, in seconds; 0 when the site doesn't tell. */
  timemodified: number;
  /** Whether somebody has said that it may have changed. */
  stale: number;
}

/** What a file belongs to. It is deleted with the last of them. */
export interface PoolOwner {
  component: string;
  componentId: string;
}

const FILES = 'pool_files';
const OWNERS = 'pool_owners';
const SCHEMA: CoreDbSchema = {
  name: 'CoreFilepoolProvider',
  version: 1,
  tables: [
    {
      name: FILES,
      columns: [
        { name: 'id', type: 'TEXT', primaryKey: true },
        { name: 'url', type: 'TEXT', notNull: true },
        { name: 'path', type: 'TEXT', notNull: true },
        { name: 'size', type: 'INTEGER', notNull: true },
        { name: 'timemodified', type: 'INTEGER', notNull: true },
        { name: 'stale', type: 'INTEGER', notNull: true },
      ],
    },
    {
      name: OWNERS,
      columns: [
        { name: 'fileId', type: 'TEXT', notNull: true },
        { name: 'component', type: 'TEXT', notNull: true },
        { name: 'componentId', type: 'TEXT', notNull: true },
      ],
      primaryKeys: ['component', 'componentId', 'fileId'],
      indexes: [['fileId']],
    },
  ],
};

const OWNED = `id in (select fileId from ${OWNERS} where component = ? and componentId = ?)`;

/** The records of an account's downloaded files. */
export class PoolRecords {
  private readonly arrivals = new Gathering<PoolFile>((files) => this.insert(files));
  /** Always this one: a download that ends too late must not make the database of a removed account anew. */
  private readonly database: CoreDatabase;

  constructor(siteId: string) {
    this.database = CoreDb.site(siteId);
  }

  async get(id: string): Promise<PoolFile | undefined> {
    return (await this.open()).getRecord<PoolFile>(FILES, { id });
  }

  /** The files of the list that are there, by id. */
  async getAll(ids: string[]): Promise<Map<string, PoolFile>> {
    const files = await (await this.open()).getRecords<PoolFile>(FILES, { id: ids });

    return new Map(files.map((file) => [file.id, file]));
  }

  async getOwned({ component, componentId }: PoolOwner): Promise<PoolFile[]> {
    return (await this.open()).select(`select * from ${FILES} where ${OWNED}`, [
      component,
      componentId,
    ]);
  }

  /** How many bytes all files have together. */
  async getTotalSize(): Promise<number> {
    const [{ size }] = await (
      await this.open()
    ).select<{ size: number }>(`select total(size) as size from ${FILES}`);

    return size;
  }

  /** The paths of the files that lie in packs. */
  async getPackedPaths(): Promise<string[]> {
    const files = await (
      await this.open()
    ).select<{ path: string }>(`select path from ${FILES} where path like 'sites/%/pool/packs/%'`);

    return files.map(({ path }) => path);
  }

  /** Stores a file. Those that end at nearly the same time go into the database together. */
  store(file: PoolFile): Promise<void> {
    return this.arrivals.add(file);
  }

  async insert(files: PoolFile[]): Promise<void> {
    await (await this.open()).insertRecords(FILES, files);
  }

  async addOwner(ids: string[], owner: PoolOwner): Promise<void> {
    const rows = ids.map((fileId) => ({ fileId, ...owner }));
    await (await this.open()).insertRecords(OWNERS, rows);
  }

  /** Marks the files as changed on the site; with `isUnknown` only those whose changes the site doesn't tell. */
  async makeStale(owner: PoolOwner, isUnknown: boolean): Promise<void> {
    await (
      await this.open()
    ).execute(`update ${FILES} set stale = 1 where ${OWNED} and (timemodified = 0 or not ?)`, [
      owner.component,
      owner.componentId,
      Number(isUnknown),
    ]);
  }

  async delete(ids: string[]): Promise<void> {
    const db = await this.open();
    await db.deleteRecords(FILES, { id: ids });
    await db.deleteRecords(OWNERS, { fileId: ids });
  }

  /** Takes an owner away, and answers the files that belong to nobody now. */
  async removeOwner(owner: PoolOwner): Promise<PoolFile[]> {
    const files = await this.getOwned(owner);
    const db = await this.open();
    await db.deleteRecords(OWNERS, { ...owner });
    const others = await db.getRecords<{ fileId: string }>(OWNERS, {
      fileId: files.map(({ id }) => id),
    });
    const kept = new Set(others.map(({ fileId }) => fileId));

    return files.filter(({ id }) => !kept.has(id));
  }

  /** Deletes all records, and answers the ids of their files. */
  async clear(): Promise<string[]> {
    const db = await this.open();
    const files = await db.getRecords<PoolFile>(FILES);
    await db.deleteRecords(FILES);
    await db.deleteRecords(OWNERS);

    return files.map(({ id }) => id);
  }

  private open(): Promise<CoreDatabase> {
    return CoreDb.applySchemas(this.database, [SCHEMA]);
  }
}
