import type { CoreDatabase } from '@/services/db/database';
import { CoreDb } from '@/services/db/db';
import { Gathering } from './gathering';
import { FILES, OWNERS } from './pool-tables';
import { StoredSizes } from './stored-sizes';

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

/** What a file belongs to. It is deleted with the last of them. Without a component it is nothing that people could delete. */
export interface PoolOwner {
  component: string;
  componentId: string;
}

const DAY = 24 * 60 * 60;

const OWNED = `id in (select fileId from ${OWNERS} where component = ? and componentId = ?)`;

/** The records of an account's downloaded files. */
export class PoolRecords {
  private readonly arrivals = new Gathering<PoolFile>((files) => this.insert(files));
  /** Always this one: a download that ends too late must not make the database of a removed account anew. */
  private readonly database: CoreDatabase;
  private sizes?: Promise<StoredSizes>;

  constructor(private readonly siteId: string) {
    this.database = CoreDb.site(siteId);
  }

  /** Whether the account has left the device since and is back: then it has another database. */
  get isOver(): boolean {
    return this.database !== CoreDb.site(this.siteId);
  }

  async get(id: string): Promise<PoolFile | undefined> {
    return this.database.getRecord<PoolFile>(FILES, { id });
  }

  /** The files of the list that are there, by id. */
  async getAll(ids: string[]): Promise<Map<string, PoolFile>> {
    const files = await this.database.getRecords<PoolFile>(FILES, { id: ids });

    return new Map(files.map((file) => [file.id, file]));
  }

  async getOwned({ component, componentId }: PoolOwner): Promise<PoolFile[]> {
    return this.database.select(`select * from ${FILES} where ${OWNED}`, [component, componentId]);
  }

  /** How many bytes all files have together. */
  async getTotalSize(): Promise<number> {
    const [{ size }] = await this.database.select<{ size: number }>(
      `select total(size) as size from ${FILES}`,
    );

    return size;
  }

  /** What the files take, by what they belong to. Those who ask at the same time wait for one look. */
  getSizes(): Promise<StoredSizes> {
    this.sizes ??= this.readSizes().finally(() => (this.sizes = undefined));

    return this.sizes;
  }

  /** All files and packages, with no more than their ids and paths. */
  async getPlaces(): Promise<Pick<PoolFile, 'id' | 'path'>[]> {
    return this.database.getRecords(FILES, {}, { fields: ['id', 'path'] });
  }

  /** The paths of the files that lie in packs. */
  async getPackedPaths(): Promise<string[]> {
    const files = await this.database.select<{ path: string }>(
      `select path from ${FILES} where path like 'sites/%/pool/packs/%'`,
    );

    return files.map(({ path }) => path);
  }

  /** Stores a file. Those that end at nearly the same time go into the database together. */
  store(file: PoolFile): Promise<void> {
    return this.arrivals.add(file);
  }

  async insert(files: PoolFile[]): Promise<void> {
    await this.database.insertRecords(FILES, files);
  }

  /** Notes what the files are downloaded for. */
  async addOwner(ids: string[], owner: PoolOwner): Promise<void> {
    const rows = ids.map((fileId) => ({ fileId, ...owner, shown: null }));
    await this.database.insertRecords(OWNERS, rows);
  }

  /** Notes where the files were only shown, unless they are downloaded for that. */
  async addPlace(ids: string[], { component, componentId }: PoolOwner): Promise<void> {
    await this.database.execute(
      `insert into ${OWNERS} (fileId, component, componentId, shown)
       select value, ?, ?, ? from json_each(?) where true
       on conflict do update set shown = excluded.shown where shown is not null`,
      [component, componentId, now(), JSON.stringify(ids)],
    );
  }

  /** Notes that the files were shown again. Once a day is enough. */
  async noteShown(ids: string[]): Promise<void> {
    await this.database.execute(
      `update ${OWNERS} set shown = ? where shown < ? and fileId in (select value from json_each(?))`,
      [now(), now() - DAY, JSON.stringify(ids)],
    );
  }

  /** Forgets the files that nobody has downloaded, and that weren't shown for so many days. Answers them. */
  async deleteUnseen(days: number): Promise<PoolFile[]> {
    const unseen = await this.database.select<{ fileId: string }>(
      `delete from ${OWNERS} where fileId in (
        select fileId from ${OWNERS} group by fileId
        having count(shown) = count(*) and max(shown) < ?
      ) returning fileId`,
      [now() - days * DAY],
    );

    // Somebody may download one of them at this moment.
    return this.database.select(
      `delete from ${FILES} where id in (select value from json_each(?))
       and id not in (select fileId from ${OWNERS}) returning *`,
      [JSON.stringify(unseen.map(({ fileId }) => fileId))],
    );
  }

  /** Marks the files as changed on the site; with `isUnknown` only those whose changes the site doesn't tell. */
  async makeStale(owner: PoolOwner, isUnknown: boolean): Promise<void> {
    await this.database.execute(
      `update ${FILES} set stale = 1 where ${OWNED} and (timemodified = 0 or not ?)`,
      [owner.component, owner.componentId, Number(isUnknown)],
    );
  }

  async delete(ids: string[]): Promise<void> {
    await this.database.deleteRecords(FILES, { id: ids });
    await this.database.deleteRecords(OWNERS, { fileId: ids });
  }

  /** Takes an owner away, and answers the files that belong to nobody now. */
  async removeOwner(owner: PoolOwner): Promise<PoolFile[]> {
    const files = await this.getOwned(owner);
    await this.database.deleteRecords(OWNERS, { ...owner });
    const others = await this.database.getRecords<PoolOwner & { fileId: string }>(OWNERS, {
      fileId: files.map(({ id }) => id),
    });
    const kept = new Set(others.filter((other) => other.component).map(({ fileId }) => fileId));

    return files.filter(({ id }) => !kept.has(id));
  }

  /** Deletes all records, and answers the ids of their files. */
  async clear(): Promise<string[]> {
    const files = await this.database.getRecords<PoolFile>(FILES);
    await this.database.deleteRecords(FILES);
    await this.database.deleteRecords(OWNERS);

    return files.map(({ id }) => id);
  }

  private async readSizes(): Promise<StoredSizes> {
    return new StoredSizes(
      await this.database.select(
        `select owners, total(size) as size from ${FILES} join (
          select fileId, group_concat(component || ' ' || componentId, char(10)) as owners
          from ${OWNERS} where component != '' group by fileId
        ) on id = fileId group by owners`,
      ),
    );
  }
}

const now = () => Math.floor(Date.now() / 1000);
