import type { Database, Sqlite3Static, WasmPointer } from '@sqlite.org/sqlite-wasm';

/** A file that SQLite holds open. No statement can make it longer than what it holds, so its own calls do. */
export interface SqliteFile {
  getSize(): number;
  /** Changes nothing when there is no room. */
  setSize(size: number): void;
}

type FileCall = (file: WasmPointer, value: WasmPointer | bigint) => number;
let truncate: FileCall | undefined;
const databases = new Set<WasmPointer>();

export function openFile(
  { capi, wasm }: Sqlite3Static,
  database: Database,
  kind: 'FILE' | 'JOURNAL',
): SqliteFile {
  const withPlace = <Result>(task: (place: WasmPointer) => Result) =>
    wasm.scopedAllocCall(() => task(wasm.scopedAlloc(8)));
  const file = withPlace((place) => {
    capi.sqlite3_file_control(database, 'main', capi[`SQLITE_FCNTL_${kind}_POINTER`], place);
    return wasm.peekPtr(place) as WasmPointer;
  });
  if (kind === 'FILE') {
    databases.add(file);
  } else {
    // It may lie where a database was that is closed by now.
    databases.delete(file);
  }
  // All files share these.
  const calls = new capi.sqlite3_io_methods(
    new capi.sqlite3_file(file).$pMethods,
  ) as unknown as Record<'$xFileSize' | '$xTruncate', WasmPointer>;
  const readSize = wasm.functionEntry(calls.$xFileSize) as FileCall;
  if (!truncate) {
    const original = (truncate = wasm.functionEntry(calls.$xTruncate) as FileCall);
    // SQLite cuts off what a database doesn't use. From now on, it leaves that there.
    calls.$xTruncate = wasm.installFunction('i(pj)', (file: WasmPointer, size: bigint) =>
      size && databases.has(file) ? 0 : original(file, size),
    );
  }

  return {
    getSize: () =>
      withPlace((place) => {
        readSize(file, place);
        return Number(wasm.peek64(place));
      }),
    setSize: (size) => void truncate!(file, BigInt(size)),
  };
}
