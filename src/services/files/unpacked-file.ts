import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { listZip, unzip } from './zip';

/** How long the number at the end is that tells the length of the list. */
const LENGTH = 12;
/** In bytes. */
const PIECE = 2 ** 20;

/** By the paths of the files: where each begins and ends. */
type FileList = [path: string, start: number, end: number][];

/** The files of an unpacked zip: one file, and where each of them lies in it. To part hundreds takes browsers long. */
export interface UnpackedFiles {
  content: Blob;
  places: Map<string, [start: number, end: number]>;
}

/**
 * Unpacks a zip into one file: the contents of its files, one after the other, and a list of them. Browsers take long for
 * each file that they write, packages have hundreds, and their names can't lead anywhere so. Refuses what there is no room
 * for.
 */
export async function unpack(zip: Blob): Promise<ReadableStream<Uint8Array>> {
  const entries = await listZip(zip);
  const size = entries.reduce((total, entry) => total + entry.size, 0);
  const { quota = Infinity, usage = 0 } = await navigator.storage.estimate();
  if (size > quota - usage) {
    throw new CoreError(Translate.instant('core.notstored'));
  }

  async function* contents(): AsyncGenerator<Uint8Array> {
    yield* unzip(zip, entries);
    let end = 0;
    const list: FileList = entries.map(({ path, size }) => [path, end, (end += size)]);
    const text = new TextEncoder().encode(JSON.stringify(list));
    yield text;
    yield new TextEncoder().encode(String(text.length).padStart(LENGTH));
  }
  const pieces = gather(contents());

  return new ReadableStream({
    async pull(controller) {
      const { value, done } = await pieces.next();
      if (done) {
        controller.close();
      } else {
        controller.enqueue(value);
      }
    },
    cancel: () => void pieces.return(undefined),
  });
}

/** Makes large pieces of small ones: each takes a while to be written. */
async function* gather(pieces: AsyncGenerator<Uint8Array>): AsyncGenerator<Uint8Array> {
  const buffer = new Uint8Array(PIECE);
  let size = 0;
  for await (const piece of pieces) {
    if (size + piece.length > PIECE) {
      yield buffer.slice(0, size);
      size = 0;
    }
    if (piece.length > PIECE) {
      // A copy: of a part of some memory, Safari writes all of that memory.
      yield piece.slice();
    } else {
      buffer.set(piece, size);
      size += piece.length;
    }
  }
  yield buffer.slice(0, size);
}

/** Finds the files of an unpacked zip. Nothing is read before it is used. */
export async function openUnpacked(file: Blob): Promise<UnpackedFiles> {
  const end = file.size - LENGTH;
  const length = Number(await file.slice(end).text());
  const list: FileList = JSON.parse(await file.slice(end - length, end).text());

  return { content: file, places: new Map(list.map(([path, ...place]) => [path, place])) };
}
