import { CoreFile } from './file';
import { findPackedFile, type PackedFile } from './packed-files';

/** A small file that is yet to be written. */
export interface SmallFile {
  name: string;
  content: Blob;
}

/** The packs of an account's small downloads. Whoever works on one holds a lock of its name: others leave it alone. */
export class PoolPacks {
  constructor(private readonly folder: string) {}

  /**
   * Writes files into a new pack, wholly or not at all. They stay when `keep` succeeds, which gets their paths in the same
   * order.
   */
  async write(files: SmallFile[], keep: (paths: string[]) => Promise<void>): Promise<void> {
    const content = new Blob(files.map((file) => file.content));
    const pack = `${this.folder}/${content.size}-${crypto.randomUUID()}`;
    let end = 0;
    const paths = files.map((file) => {
      const start = end;
      end += file.content.size;
      return `${pack}/${start}-${end}/${file.name}`;
    });

    const { promise: done, resolve: release } = Promise.withResolvers<void>();
    // Nothing waits for this lock: others leave the pack alone as soon as it is asked for.
    void navigator.locks.request(pack, () => done);
    try {
      await CoreFile.writeFile(pack, content);
      await keep(paths);
    } catch (error) {
      await CoreFile.removeFile(pack);
      throw error;
    } finally {
      release();
    }
  }

  /** Gives the space back that no file uses any more, also that of packs whose writing was cut off. */
  async clean(getUsedPaths: () => Promise<string[]>): Promise<void> {
    // In this order: what is listed and not locked has its records, if it ever gets any.
    const entries = await CoreFile.getFiles(this.folder);
    if (!entries.length) {
      return;
    }
    const { held = [], pending = [] } = await navigator.locks.query();
    const locked = new Set([...held, ...pending].map(({ name }) => name));
    const files = (await getUsedPaths()).map(findPackedFile).filter((file) => !!file);
    const used = Map.groupBy(files, ({ pack }) => pack);

    for (const { name, fullPath } of entries) {
      const [pack, range] = fullPath.split('.');
      const inPack = used.get(pack) ?? [];
      if (locked.has(pack)) {
        continue;
      }
      if (range ? !inPack.some(({ ownPath }) => ownPath === fullPath) : !inPack.length) {
        await CoreFile.removeFile(fullPath);
      } else if (!range && sizeOf(inPack) < parseInt(name) / 2) {
        await this.split(pack, inPack);
      }
    }
  }

  /** Gives the files that are left of a pack files of their own. */
  private async split(pack: string, files: PackedFile[]): Promise<void> {
    await navigator.locks.request(pack, { ifAvailable: true }, async (lock) => {
      if (!lock) {
        return;
      }
      const content = await CoreFile.readFile({ name: '', fullPath: pack });
      try {
        for (const { from, to, ownPath } of files) {
          await CoreFile.writeFile(ownPath, content.slice(from, to));
        }
      } catch (error) {
        await Promise.all(files.map(({ ownPath }) => CoreFile.removeFile(ownPath)));
        throw error;
      }
      await CoreFile.removeFile(pack);
    });
  }
}

const sizeOf = (files: PackedFile[]) => files.reduce((size, { from, to }) => size + to - from, 0);
