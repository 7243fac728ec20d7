import { cleanIfUnused, cleanWhenUnused, keepFromCleaning } from '@/platform/locks';
import { CoreLogger } from '@/services/util/logger';
import { CoreFile } from './file';
import { parentOf } from './folders';
import { Gathering } from './gathering';
import { findPackedFile } from './packed-files';
import { PoolPacks } from './pool-packs';
import { type PoolFile, PoolRecords } from './pool-records';

interface SmallFile {
  file: PoolFile;
  content: Blob;
}

type Place = Pick<PoolFile, 'id' | 'path'>;

/** How long a small file waits for others that are coming in, to be written with them. In milliseconds. */
const LONGEST_WAIT = 250;

/** Whoever deletes a course deletes the files of one activity after the other. In milliseconds. */
const CLEAN_AFTER = 1000;

/** So long do files stay that were only shown: for the next look without a connection. */
const DAYS_UNSEEN = 28;

/** Screens show many pictures at once. In milliseconds. */
const NOTE_AFTER = 10_000;

/** What browsers write into until a file is complete. It stays when they are killed. */
const UNFINISHED = /\.crswap$/;

/** The downloaded files of an account: what is in them, and their records. No record comes before its file. */
export class PoolStorage {
  readonly records: PoolRecords;

  private readonly logger = CoreLogger.getInstance('PoolStorage');
  private readonly packs: PoolPacks;
  private readonly smallFiles = new Gathering<SmallFile>(
    (files) => this.storeTogether(files),
    LONGEST_WAIT,
  );
  private readonly cleaning = new Gathering<void>(
    () => this.packs.clean(() => this.records.getPackedPaths()),
    CLEAN_AFTER,
  );

  private readonly shown = new Gathering<string>((ids) => this.records.noteShown(ids), NOTE_AFTER);

  private readonly folder: string;

  constructor(siteId: string) {
    this.folder = `sites/${siteId}/pool`;
    this.records = new PoolRecords(siteId);
    this.packs = new PoolPacks(`${this.folder}/packs`);
  }

  /** Whoever downloads does it in here. */
  keepFromCleaning<Result>(download: () => Promise<Result>): Promise<Result> {
    return keepFromCleaning(this.folder, download);
  }

  /**
   * Stores a file in place of a former one. The content is that of a small file which isn't written yet; its path changes
   * when it is packed.
   */
  async store(file: PoolFile, content?: Blob, former?: PoolFile, isLast = false): Promise<void> {
    await (content ? this.smallFiles.add({ file, content }, isLast) : this.records.store(file));
    if (former && former.path !== file.path && !findPackedFile(former.path)) {
      await CoreFile.removeFile(former.path);
    }
  }

  /** Somebody sees the file, so it stays for some weeks more. */
  noteShown(id: string): void {
    this.shown.add(id).catch((error) => this.logger.warn('A file may go too early', error));
  }

  async remove(files: PoolFile[]): Promise<void> {
    await this.records.delete(files.map(({ id }) => id));
    await this.removeContents(files);
  }

  private async removeContents(files: PoolFile[]): Promise<void> {
    const paths = files.filter((file) => !isPackage(file)).map(({ path }) => path);
    const single = paths.filter((path) => !findPackedFile(path));
    await Promise.all(single.map((path) => CoreFile.removeFile(path)));
    if (single.length < paths.length) {
      void this.cleanPacks();
    }
  }

  /** Runs a task when no download is under way, in any tab. */
  async whenUnused(task: () => Promise<void>): Promise<void> {
    await cleanWhenUnused(this.folder, task);
  }

  /** What a start leaves to do. Never fails. */
  async clean(): Promise<void> {
    await this.cleanLeftovers().catch((error) =>
      this.logger.warn('Downloads that were cut off still take space', error),
    );
    await this.deleteUnseen().catch((error) =>
      this.logger.warn('Files that nobody looks at any more still take space', error),
    );
    await this.cleanPacks();
  }

  /** Deletes files that nobody has downloaded or looked at for weeks. */
  private async deleteUnseen(): Promise<void> {
    // What this page shows already has to be noted before.
    await this.shown.add('', true);
    await cleanIfUnused(this.folder, async () =>
      this.removeContents(await this.records.deleteUnseen(DAYS_UNSEEN)),
    );
  }

  /**
   * Deletes what downloads have left that were cut off, and forgets files that aren't there any more. Another time, if
   * downloads are under way.
   */
  private async cleanLeftovers(): Promise<void> {
    await cleanIfUnused(this.folder, async (turn) => {
      const places = await this.records.getPlaces();
      const noted = new Set(places.map(({ path }) => path));
      const found = await CoreFile.findFiles(this.folder);
      // Packs are cleaned by themselves. Packages may hold files that nobody has noted.
      const isLeft = (path: string) =>
        !path.startsWith(`${this.folder}/packs/`) &&
        (UNFINISHED.test(path) || (!noted.has(path) && parentOf(path).folder === this.folder));
      for (const path of found.filter(isLeft)) {
        // After the turn, another tab may be downloading the same file.
        if (!turn.aborted) {
          await CoreFile.removeFile(path);
        }
      }

      const there = new Set(found);
      const isThere = (place: Place) => {
        const packed = findPackedFile(place.path);

        return isPackage(place)
          ? found.some((path) => path.startsWith(`${place.path}/`))
          : there.has(packed?.pack ?? place.path) || (packed && there.has(packed.ownPath));
      };
      const gone = places.filter((place) => !isThere(place));
      if (!turn.aborted) {
        await this.records.delete(gone.map(({ id }) => id));
      }
    });
  }

  /** Gives the space of packed files back that were removed or replaced, a moment later. Never fails. */
  async cleanPacks(): Promise<void> {
    await this.cleaning
      .add()
      .catch((error) => this.logger.warn('Unused downloads still take space', error));
  }

  private async storeTogether(files: SmallFile[]): Promise<void> {
    if (files.length === 1) {
      const [{ file, content }] = files;
      await CoreFile.writeFile(file.path, content);
      return this.records.insert([file]);
    }

    const named = files.map(({ file, content }) => ({
      name: CoreFile.getFileAndDirectoryFromPath(file.path).name,
      content,
    }));
    await this.packs.write(named, (paths) => {
      files.forEach(({ file }, index) => (file.path = paths[index]));
      return this.records.insert(files.map(({ file }) => file));
    });
  }
}

/** Whether this isn't a file, but a folder whose files have records of their own. */
const isPackage = ({ id, path }: Place) => path.endsWith(`/${id}`);
