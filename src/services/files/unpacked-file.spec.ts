import { Blob } from 'node:buffer';

import { strToU8, zipSync, type Zippable } from 'fflate';

import { openUnpacked, unpack } from './unpacked-file';

let room = 1e6;

beforeEach(() => {
  room = 1e6;
  vi.stubGlobal('navigator', { storage: { estimate: async () => ({ quota: room, usage: 0 }) } });
});
afterEach(() => vi.unstubAllGlobals());

const makeZip = (files: Zippable) => new Blob([zipSync(files)]) as globalThis.Blob;

async function store(zip: globalThis.Blob): Promise<globalThis.Blob> {
  const pieces: Uint8Array[] = [];
  const reader = (await unpack(zip)).getReader();
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    // Of a part of some memory, Safari writes all of that memory.
    expect(piece.value.buffer.byteLength).toBe(piece.value.length);
    pieces.push(piece.value);
  }

  return new Blob(pieces) as globalThis.Blob;
}

async function open(stored: globalThis.Blob): Promise<Map<string, globalThis.Blob>> {
  const { content, places } = await openUnpacked(stored);

  return new Map([...places].map(([path, place]) => [path, content.slice(...place)]));
}

it('finds the files of a zip, whichever way they are packed', async () => {
  const text = 'ombak '.repeat(50_000);
  const files = await open(
    await store(
      makeZip({
        'index.html': strToU8('<p>Héllo'),
        'über uns/': new Uint8Array(),
        'über uns/a.txt': [strToU8(text), { level: 9 }],
        './empty.txt': new Uint8Array(),
        'photo.jpg': [strToU8('as it is'), { level: 0 }],
      }),
    ),
  );
  const contents = await Promise.all(
    [...files].map(async ([path, file]) => [path, await file.text()]),
  );

  expect(Object.fromEntries(contents)).toEqual({
    'index.html': '<p>Héllo',
    'über uns/a.txt': text,
    'empty.txt': '',
    'photo.jpg': 'as it is',
  });
});

it('reads hundreds of small files at once, and a large one bit by bit', async () => {
  room = 1e8;
  const small = (folder: string, level: 0 | 9) =>
    Array.from({ length: 300 }, (_, at) => [
      `${folder}/${at}`,
      [strToU8(`${folder} ${at}`), { level }],
    ]);
  const film = new Uint8Array(9e6).fill(7);
  const zip = makeZip(
    Object.fromEntries([
      ...small('before', 9),
      ['film.mp4', [film, { level: 0 }]],
      ['photo.jpg', [film.subarray(0, 2e6), { level: 0 }]],
      ...small('after', 0),
    ]),
  );
  const read = vi.spyOn(Blob.prototype, 'arrayBuffer');
  const stored = await store(zip);
  const parts = await Promise.all(read.mock.results.map(({ value }) => value));
  read.mockRestore();

  expect(parts.length).toBeLessThan(10);
  expect(Math.max(...parts.map(({ byteLength }) => byteLength))).toBeLessThan(film.length / 2);
  const files = await open(stored);
  expect(await files.get('before/299')!.text()).toBe('before 299');
  expect(await files.get('after/299')!.text()).toBe('after 299');
  expect(files.get('film.mp4')!.size).toBe(film.length);
});

it('reads names as old programs write them', async () => {
  // A sum of the other name stands before it.
  const name = strToU8('\x01....żuk.txt');
  const zip = zipSync({
    'l?we.txt': strToU8('a'),
    'zuk.txt': [strToU8('b'), { extra: { 0x7075: name } }],
  });
  const asInDos = zip.map((byte) => (byte === 63 ? 0x94 : byte));
  const files = await open(await store(new Blob([asInDos]) as globalThis.Blob));

  expect([...files.keys()]).toEqual(['löwe.txt', 'żuk.txt']);
});

it('refuses what leads out of its folder, is damaged, or larger than the room or than it says', async () => {
  const zip = makeZip({ 'a.txt': strToU8('a'.repeat(1000)) });
  const bytes = new Uint8Array(await zip.arrayBuffer());
  const liar = bytes.slice();
  // The size in its directory.
  new DataView(liar.buffer).setUint32(liar.length - 22 - 51 + 24, 10, true);
  const broken = bytes.slice();
  broken.fill(255, 40, 45);

  for (const bad of [
    makeZip({ '../a.txt': strToU8('a') }),
    makeZip({ 'x\\..\\..\\a.txt': strToU8('a') }),
    new Blob(['no zip at all, but long enough for one']) as globalThis.Blob,
    zip.slice(0, zip.size - 30),
    new Blob([liar]) as globalThis.Blob,
    new Blob([broken]) as globalThis.Blob,
  ]) {
    await expect(store(bad)).rejects.toThrow('core.errorunpacking');
  }
  room = 999;
  await expect(store(zip)).rejects.toThrow('core.notstored');
});
