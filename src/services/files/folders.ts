import { PrivateFiles } from '@/platform/private-files';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { splitPath } from './file-paths';
import { writeInWorker } from './file-writer';
import { findPackedFile } from './packed-files';

/** Not everywhere, and not in the types. */
type MovableFile = FileSystemFileHandle & {
  move?(folder: FileSystemDirectoryHandle, name: string): Promise<void>;
};

export type FileContent = Blob | ArrayBuffer | string | ReadableStream<Uint8Array>;

/** The folders near the top, in which much is done. */
const known = new Map<string, FileSystemDirectoryHandle>();
const KNOWN_DEPTH = 3;

/** A folder by its path; the app's whole space for an empty one. Fails when it doesn't exist, unless it is to be made. */
export async function openFolder(path: string, create = false): Promise<FileSystemDirectoryHandle> {
  const names = path ? splitPath(path) : [];
  try {
    return await findFolder(names, create);
  } catch (error) {
    if (!known.size) {
      throw error;
    }
    // Another tab may have deleted a folder that was there.
    known.clear();
    return findFolder(names, create);
  }
}

async function findFolder(names: string[], create: boolean): Promise<FileSystemDirectoryHandle> {
  const path = names.join('/');
  const found = known.get(path);
  if (found) {
    return found;
  }

  const name = names.at(-1);
  const folder = name
    ? await (await findFolder(names.slice(0, -1), create)).getDirectoryHandle(name, { create })
    : await PrivateFiles.getRoot();
  if (names.length <= KNOWN_DEPTH) {
    known.set(path, folder);
  }

  return folder;
}

/** The file at a path, of which nothing is read yet. Fails when there is none. */
export async function openFile(path: string): Promise<File> {
  const packed = findPackedFile(path);
  if (!packed) {
    return (await findFile(path)).getFile();
  }
  const { pack, from, to, name, ownPath } = packed;
  const whole = await openFile(pack).catch(() => undefined);
  const file = whole ?? (await openFile(ownPath));

  return new File([whole ? whole.slice(from, to) : file], name, file);
}

async function findFile(path: string): Promise<FileSystemFileHandle> {
  const { folder, name } = parentOf(path);

  return (await openFolder(folder)).getFileHandle(name);
}

/** Writes a file wholly or not at all: until the end, a former one of its name stays. Makes its folders. */
export async function writeFile(path: string, content: FileContent): Promise<void> {
  const { folder: folderPath, name } = parentOf(path);
  let folder: FileSystemDirectoryHandle | undefined;
  try {
    folder = await openFolder(folderPath, true);
    const handle = await folder.getFileHandle(name, { create: true });
    if (!('createWritable' in handle)) {
      return await moveFile(await writeInWorker(content), path);
    }
    const writable = await handle.createWritable();
    if (content instanceof ReadableStream) {
      await content.pipeTo(writable);
    } else {
      await writable.write(content);
      await writable.close();
    }
  } catch (error) {
    await folder?.getFileHandle(name).then(removeIfEmpty, () => undefined);
    throw storageError(error);
  }

  /** What was only begun has no content yet. */
  async function removeIfEmpty(handle: FileSystemFileHandle): Promise<void> {
    if (!(await handle.getFile()).size) {
      await folder!.removeEntry(name);
    }
  }
}

export async function copyFile(from: string, to: string): Promise<void> {
  await writeFile(to, await openFile(from));
}

export async function moveFile(from: string, to: string): Promise<void> {
  const handle: MovableFile = await findFile(from);
  const { folder, name } = parentOf(to);
  if (handle.move) {
    await handle.move(await openFolder(folder, true), name);
  } else {
    await copyFile(from, to);
    await removeEntry(from);
  }
}

/** Deletes a file or a folder with all that is in it. What isn't there is fine. */
export async function removeEntry(path: string): Promise<void> {
  const { folder, name } = parentOf(path);
  known.clear();
  try {
    await (await openFolder(folder)).removeEntry(name, { recursive: true });
  } catch (error) {
    if ((error as Error).name !== 'NotFoundError') {
      throw error;
    }
  }
}

/** The names in a folder; none when it doesn't exist. */
export async function listFolder(path: string): Promise<string[]> {
  const names: string[] = [];
  try {
    for await (const name of (await openFolder(path)).keys()) {
      names.push(name);
    }
  } catch (error) {
    if ((error as Error).name !== 'NotFoundError') {
      throw error;
    }
  }

  return names.sort();
}

/** The paths of all files below a folder; none when it doesn't exist. */
export async function findFiles(path: string): Promise<string[]> {
  const paths: string[] = [];
  const look = async (folder: FileSystemDirectoryHandle, folderPath: string): Promise<void> => {
    for await (const [name, entry] of folder.entries()) {
      if (entry.kind === 'file') {
        paths.push(`${folderPath}/${name}`);
      } else {
        await look(entry as FileSystemDirectoryHandle, `${folderPath}/${name}`);
      }
    }
  };
  const folder = await openFolder(path).catch(() => undefined);
  if (folder) {
    await look(folder, path);
  }

  return paths;
}

export function parentOf(path: string): { folder: string; name: string } {
  const names = splitPath(path);
  const name = names.pop()!;

  return { folder: names.join('/'), name };
}

/** Says in plain words that the device is full. Any other failure stays as it is. */
function storageError(error: unknown): unknown {
  return (error as Error)?.name === 'QuotaExceededError'
    ? new CoreError(Translate.instant('core.notstored'))
    : error;
}
