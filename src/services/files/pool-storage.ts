import { CoreLogger } from '@/services/util/logger';
import { CoreFile } from './file';
import { Gathering } from './gathering';
import { findPackedFile } from './packed-files';
import { PoolPacks } from './pool-packs';
import { type PoolFile, PoolRecords } from './pool-records';

interface SmallFile {
  file: PoolFile;
  content: Blob;
}

/** How long a small file waits for others that are coming in, to be written with them. In milliseconds. */
const LONGEST_WAIT = 250;

/** Whoever deletes a course deletes the files of one activity after the other. In milliseconds. */
const CLEAN_AFTER = 1000;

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

  constructor(siteId: string) {
    this.records = new PoolRecords(siteId);
    this.packs = new PoolPacks(`sites/${siteId}/pool/packs`);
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

  async remove(files: PoolFile[]): Promise<void> {
    await this.records.delete(files.map(({ id }) => id));
    const paths = files.filter((file) => !isPackage(file)).map(({ path }) => path);
    const single = paths.filter((path) => !findPackedFile(path));
    await Promise.all(single.map((path) => CoreFile.removeFile(path)));
    if (single.length < paths.length) {
      void this.cleanPacks();
    }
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
const isPackage = ({ id, path }: PoolFile) => path.endsWith(`/${id}`);
