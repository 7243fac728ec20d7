import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';

/** A file in a zip. */
export interface ZipEntry {
  path: string;
  /** When it is unpacked. */
  size: number;
  /** Where its record begins in the zip, and how long its content is there. */
  start: number;
  packedSize: number;
  isPacked: boolean;
}

const END = 0x06054b50;
const LARGE_END_PLACE = 0x07064b50;
const ENTRY = 0x02014b50;
const FILE = 0x04034b50;
/** Stands for a number that is too large for its place, and follows elsewhere. */
const ELSEWHERE = 0xffffffff;
/** Fields that some entries have. */
const LARGE_NUMBERS = 1;
const NAME = 0x7075;
/** Those from 128 on. */
const DOS_LETTERS =
  'ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒáíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈıÍÎÏ┘┌█▄¦Ì▀ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00ad±‗¾¶§÷¸°¨·¹³²■\u00a0';
/** In bytes. */
const READ_AT_ONCE = 4 * 2 ** 20;

/**
 * The files of a zip, in the order in which they lie there. They are read from its directory: files alone can't tell where
 * they end. Refuses what isn't a whole zip, has a password, or names a place outside its folder.
 */
export async function listZip(zip: Blob): Promise<ZipEntry[]> {
  const place = await findDirectory(zip);
  const view = await read(zip, place.start, place.size);
  const entries: ZipEntry[] = [];
  for (let at = 0; at + 46 <= view.byteLength && view.getUint32(at, true) === ENTRY;) {
    const [nameLength, extraLength, commentLength] = [28, 30, 32].map((offset) =>
      view.getUint16(at + offset, true),
    );
    const isProtected = view.getUint16(at + 8, true) & 1;
    const method = view.getUint16(at + 10, true);
    const extra = new DataView(view.buffer, at + 46 + nameLength, extraLength);
    const name = decodeName(new Uint8Array(view.buffer, at + 46, nameLength), extra);
    const [size, packedSize, start] = withLargeNumbers(
      [24, 20, 42].map((offset) => view.getUint32(at + offset, true)),
      extra,
    );
    if (!name.endsWith('/')) {
      if (isProtected || ![0, 8].includes(method)) {
        throw damaged();
      }
      entries.push({ path: safePath(name), size, start, packedSize, isPacked: method === 8 });
    }
    at += 46 + nameLength + extraLength + commentLength;
  }
  if (!entries.length) {
    throw damaged();
  }

  return entries.sort((one, other) => one.start - other.start);
}

/** What is in files of a zip, one after the other. Fails when one isn't as long as the zip says. */
export async function* unzip(
  zip: Blob,
  entries: ZipEntry[],
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const part = new ZipPart(zip);
  for (const { start, size, packedSize, isPacked } of entries) {
    const record = await part.read(start, 30);
    if (record.getUint32(0, true) !== FILE) {
      throw damaged();
    }
    const from = start + 30 + record.getUint16(26, true) + record.getUint16(28, true);
    const content = await part.stream(from, packedSize);
    yield* exactly(
      size,
      isPacked ? content.pipeThrough(new DecompressionStream('deflate-raw')) : content,
    );
  }
}

/** What a stream brings. Fails when that isn't as long as it should be. */
async function* exactly(
  size: number,
  content: ReadableStream<Uint8Array<ArrayBuffer>>,
): AsyncGenerator<Uint8Array<ArrayBuffer>> {
  const reader = content.getReader();
  let left = size;
  for (;;) {
    const { value } = await reader.read().catch(() => {
      throw damaged();
    });
    left -= value?.length ?? 0;
    if (left < 0 || (!value && left)) {
      await reader.cancel().catch(() => undefined);
      throw damaged();
    }
    if (!value) {
      return;
    }
    yield value;
  }
}

/**
 * The part of a zip that is being read. Browsers take long for each reading, and packages have hundreds of small files, so
 * it holds what follows, too.
 */
class ZipPart {
  private start = 0;
  private content = new ArrayBuffer();

  constructor(private readonly zip: Blob) {}

  async read(start: number, size: number): Promise<DataView<ArrayBuffer>> {
    if (start < this.start || start + size > this.start + this.content.byteLength) {
      const { buffer } = await read(this.zip, start, size, READ_AT_ONCE);
      this.start = start;
      this.content = buffer;
    }

    return new DataView(this.content, start - this.start, size);
  }

  /** Of a large file, no more is held than what is on its way. */
  async stream(start: number, size: number): Promise<ReadableStream<Uint8Array<ArrayBuffer>>> {
    if (size > READ_AT_ONCE) {
      return this.zip.slice(start, start + size).stream();
    }
    const { buffer, byteOffset } = await this.read(start, size);

    return new ReadableStream({
      start(controller) {
        if (size) {
          controller.enqueue(new Uint8Array(buffer, byteOffset, size));
        }
        controller.close();
      },
    });
  }
}

/** The directory lies before the last record, which may be followed by a comment. */
async function findDirectory(zip: Blob): Promise<{ start: number; size: number }> {
  const from = Math.max(0, zip.size - 22 - 0xffff);
  const view = await read(zip, from, zip.size - from);
  for (let at = view.byteLength - 22; at >= 0; at--) {
    if (view.getUint32(at, true) === END) {
      const [size, start] = [view.getUint32(at + 12, true), view.getUint32(at + 16, true)];
      const isLarge = at >= 20 && view.getUint32(at - 20, true) === LARGE_END_PLACE;
      if (!isLarge) {
        return { start, size };
      }
      const end = await read(zip, Number(view.getBigUint64(at - 12, true)), 56);
      return {
        size: Number(end.getBigUint64(40, true)),
        start: Number(end.getBigUint64(48, true)),
      };
    }
  }
  throw damaged();
}

/** Answers what follows, too, when it is asked for. */
async function read(
  zip: Blob,
  start: number,
  size: number,
  sizeWanted = size,
): Promise<DataView<ArrayBuffer>> {
  const end = start + Math.max(size, sizeWanted);
  const view = new DataView(await zip.slice(start, end).arrayBuffer());
  if (view.byteLength < size) {
    throw damaged();
  }

  return view;
}

/** What an entry says beside what all do. */
function findField(extra: DataView<ArrayBuffer>, id: number): DataView<ArrayBuffer> | undefined {
  for (let at = 0; at + 4 <= extra.byteLength; at += 4 + extra.getUint16(at + 2, true)) {
    if (extra.getUint16(at, true) === id) {
      return new DataView(extra.buffer, extra.byteOffset + at + 4, extra.getUint16(at + 2, true));
    }
  }

  return undefined;
}

/** Numbers above 4 GB follow in a field of their own; some programs write all of them there. */
function withLargeNumbers(numbers: number[], extra: DataView<ArrayBuffer>): number[] {
  const field = findField(extra, LARGE_NUMBERS);
  let next = 0;

  return numbers.map((number) => {
    if (!field || number !== ELSEWHERE) {
      return number;
    }
    next += 8;
    return Number(field.getBigUint64(next - 8, true));
  });
}

/** Many programs write names in UTF-8. Others write them as DOS did in Western Europe, and some add the right one. */
function decodeName(bytes: Uint8Array, extra: DataView<ArrayBuffer>): string {
  const field = findField(extra, NAME);
  if (field) {
    // Behind a version and a check sum.
    return new TextDecoder().decode(
      new Uint8Array(field.buffer, field.byteOffset + 5, field.byteLength - 5),
    );
  }
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return Array.from(bytes, (byte) =>
      byte < 128 ? String.fromCharCode(byte) : DOS_LETTERS[byte - 128],
    ).join('');
  }
}

function safePath(name: string): string {
  const names = name.split(/[/\\]/).filter((part) => part && part !== '.');
  if (names.includes('..')) {
    throw damaged();
  }

  return names.join('/');
}

const damaged = () => new CoreError(Translate.instant('core.errorunpacking'));
