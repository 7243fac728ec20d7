import type { SAHPoolUtil, Sqlite3Static } from '@sqlite.org/sqlite-wasm';

import { ANSWERS_FILE } from './answers-file';
import {
  DATABASES_LOCK,
  type DbRequest,
  type DbResult,
  type FromWorker,
  type ToWorker,
} from './messages';
import { OpenDatabase } from './open-database';
import { SpareRoom } from './spare-room';
import { StartAnswersKeeper } from './start-answers-keeper';

/**
 * Runs SQLite on the browser's private file system. One tab at a time can hold the files: the one whose worker
 * has the lock. Another tab asks for them over the bus, and this one closes them between two calls.
 */
const APP_DATABASE = '/app.db';
/** How long a page that was closed or reloaded may take to let go of the files, in milliseconds. */
const LONGEST_GOODBYE = 5000;
/** How long a page may still save something when nobody sees it any more, in milliseconds. */
const UNTIL_SLEEP = 1000;
/** How long a page has to keep what somebody has just typed before they go to another tab, in milliseconds. */
const TIME_TO_KEEP = 80;
/** What the workers of all tabs tell each other. */
type BusMessage = 'hand over' | 'who has them' | 'I have';
const bus = new BroadcastChannel(DATABASES_LOCK);
const databases = new Map<string, OpenDatabase>();
let engine: Sqlite3Static;
let pool: SAHPoolUtil | undefined;
let answersFile: FileSystemSyncAccessHandle | undefined;
let releaseLock: (() => void) | undefined;
/** When this page was told that another tab wants them. */
let toldPage = -Infinity;
let settling: ReturnType<typeof setTimeout> | undefined;
let fallingAsleep: ReturnType<typeof setTimeout> | undefined;

const isSupported =
  'locks' in navigator &&
  'storage' in navigator &&
  'createSyncAccessHandle' in (globalThis.FileSystemFileHandle?.prototype ?? {});

/** Those of calls that came together leave together. */
const answers: FromWorker[] = [];
let work: Promise<void> = Promise.resolve();
const enqueue = (task: () => Promise<void>) => {
  work = work.then(task).catch((error: unknown) => {
    // Some browsers have the storage, but not in private windows.
    const isForbidden = (error as Error).name === 'SecurityError';
    post({ state: isForbidden ? 'unsupported' : 'failed', reason: String(error) });
    // Lets go of the files and the lock. The page starts another worker when it tries again.
    close();
    return new Promise<void>(() => {});
  });
};

const startAnswers = new StartAnswersKeeper(() => answersFile, run, enqueue);

if (isSupported) {
  // Loading starts at once, whoever has the lock.
  const sqlite = loadSqlite();
  sqlite.catch(() => undefined);

  onmessage = ({ data }: MessageEvent<ToWorker[]>) => {
    data.forEach((message) =>
      enqueue(async () => {
        if (typeof message !== 'string') {
          await answer(message);
        } else if (message === 'let go') {
          letGo();
        } else if (message === 'fall asleep') {
          fallAsleep();
        } else {
          stayAwake();
          if (!releaseLock) {
            await own(sqlite, message === 'take over');
          }
        }
      }),
    );
    enqueue(async () => send());
  };
  bus.onmessage = ({ data }: MessageEvent<BusMessage>) => {
    if (data === 'hand over') {
      enqueue(handOver);
    } else if (data === 'who has them' && releaseLock && !fallingAsleep) {
      bus.postMessage('I have' satisfies BusMessage);
    }
  };
  enqueue(() => own(sqlite, false));
} else {
  post({ state: 'unsupported' });
}

function post(message: FromWorker): void {
  answers.push(message);
  send();
}

function send(): void {
  if (answers.length) {
    postMessage(answers.splice(0));
  }
}

async function loadSqlite(): Promise<Sqlite3Static> {
  const engine = compileEngine();
  engine.catch(() => undefined);
  // Imported only now, so that both get ready side by side.
  const { default: sqlite3InitModule } = await import('@sqlite.org/sqlite-wasm');
  Object.assign(globalThis, {
    // Only the file pool is used.
    sqlite3ApiConfig: { disable: { vfs: { kvvfs: true, opfs: true, 'opfs-wl': true } } },
  });
  const init = sqlite3InitModule as (options: object) => Promise<Sqlite3Static>;

  return new Promise((resolve, reject) => {
    const instantiateWasm = (
      imports: WebAssembly.Imports,
      receive: (instance: WebAssembly.Instance) => void,
    ) => {
      engine
        .then((module) => WebAssembly.instantiate(module, imports))
        .then(receive)
        .catch(reject);
      return {};
    };
    init({ instantiateWasm }).then(resolve, reject);
  });
}

async function compileEngine(): Promise<WebAssembly.Module> {
  // Its name stays the same after an update, and the browser may have kept that of the version before.
  const load = () =>
    fetch(new URL('assets/sqlite/sqlite3.wasm', location.href), { cache: 'no-cache' });
  try {
    return await WebAssembly.compileStreaming(load());
  } catch {
    // As on web servers that don't know this type of file.
    return WebAssembly.compile(await (await load()).arrayBuffer());
  }
}

async function own(sqlite: Promise<Sqlite3Static>, isForced: boolean): Promise<void> {
  if (!releaseLock && !(await getLock(isForced))) {
    return post({ state: 'elsewhere' });
  }
  engine = await sqlite;
  await whenLetGo(() => openPool(engine));
  // The databases do without this file.
  answersFile ??= await whenLetGo(openAnswersFile).catch(() => undefined);
  // Every start reads this one.
  if (!databases.has(APP_DATABASE)) {
    await open(APP_DATABASE);
  }
  post({ state: 'owned' });
}

async function getLock(isForced: boolean): Promise<boolean> {
  if (!isForced) {
    return getFreeLock();
  }

  const lock = requestLock({});
  const ask = () => bus.postMessage('hand over' satisfies BusMessage);
  const asking = setInterval(ask, 100);
  ask();
  await lock;
  clearInterval(asking);

  return true;
}

/**
 * Tries until the page that was here before has let go. One that was busy takes its time, and can't be told from another
 * tab by the lock; but only another tab still answers after a moment.
 */
async function getFreeLock(): Promise<boolean> {
  const start = performance.now();
  let isElsewhere = false;
  const hear = ({ data }: MessageEvent<BusMessage>) =>
    (isElsewhere ||= data === 'I have' && performance.now() - start > 500);
  bus.addEventListener('message', hear);
  try {
    while (!isElsewhere && performance.now() - start < LONGEST_GOODBYE) {
      if (await requestLock({ ifAvailable: true })) {
        return true;
      }
      bus.postMessage('who has them' satisfies BusMessage);
      await new Promise((resolve) => setTimeout(resolve, 20));
    }

    return false;
  } finally {
    bus.removeEventListener('message', hear);
  }
}

/** Tells whether this tab has the lock, however long a busy device takes to answer. */
function requestLock(options: LockOptions): Promise<boolean> {
  return new Promise((resolve, reject) => {
    const take = (lock: Lock | null) => {
      resolve(!!lock);
      return lock && new Promise<void>((release) => (releaseLock = release));
    };
    navigator.locks.request(DATABASES_LOCK, options, take).catch(reject);
  });
}

async function openPool(sqlite: Sqlite3Static): Promise<void> {
  try {
    await startPool(sqlite);
  } catch (error) {
    // Firefox has a name of its own for it.
    if (!/QuotaExceeded|NO_DEVICE_SPACE/.test((error as Error).name)) {
      throw error;
    }
    await deleteHalfMadePlaces();
    await startPool(sqlite);
  }
}

/** The pool begins by completing those for which the device had no more room, and fails if it still has none. */
async function deleteHalfMadePlaces(): Promise<void> {
  const places = await openPlaces();
  for await (const file of places.values()) {
    if ((await (file as FileSystemFileHandle).getFile()).size < EMPTY_PLACE) {
      await places.removeEntry(file.name);
    }
  }
}

async function startPool(sqlite: Sqlite3Static): Promise<void> {
  if (pool) {
    await pool.unpauseVfs();
    return;
  }
  const places = await openPlaces();
  const { storage } = navigator;
  const getDirectory = storage.getDirectory.bind(storage);
  // The first thing that the pool does is to make a file and delete it, to see whether the browser can. On a full device
  // it can't; so the pool gets a folder in which that always works. What it tests was tested above.
  storage.getDirectory = () => Promise.resolve(pretendFolder(pretendFolder(places)));
  try {
    pool = await sqlite.installOpfsSAHPoolVfs({
      // A failed try is kept under its name.
      name: `pool-${++tries}`,
      directory: POOL,
      initialCapacity: 12,
      // Without this, a start that fails deletes every database.
      preserveOnInitFailure: true,
    });
  } finally {
    storage.getDirectory = getDirectory;
  }
}

/**
 * The folder of the pool's files. It gives a new one only if there is room for what the pool notes in it: else the pool would go on
 * counting that one, but could never use it.
 */
async function openPlaces(): Promise<FileSystemDirectoryHandle> {
  const root = await navigator.storage.getDirectory();
  const folder = await root.getDirectoryHandle(POOL, { create: true });
  const places = await folder.getDirectoryHandle('.opaque', { create: true });
  const getFile = places.getFileHandle.bind(places);
  places.getFileHandle = async (name, options) => {
    const place = await getFile(name, options);
    const file = await place.createSyncAccessHandle();
    try {
      // Some browsers fail, others write less.
      if (!file.getSize() && file.write(new Uint8Array(EMPTY_PLACE)) < EMPTY_PLACE) {
        throw new DOMException('There is no room for a database', 'QuotaExceededError');
      }
    } catch (error) {
      file.close();
      await places.removeEntry(name);
      throw error;
    }
    place.createSyncAccessHandle = () => Promise.resolve(file);

    return place;
  };

  return places;
}

const POOL = '.opfs-sahpool';
/** What the pool notes in each of its files, in bytes. */
const EMPTY_PLACE = 4096;
let tries = 0;
const pretendFolder = (inner: FileSystemDirectoryHandle) =>
  ({
    getFileHandle: async () => ({ createSyncAccessHandle: async () => ({ close() {} }) }),
    removeEntry: async () => {},
    getDirectoryHandle: async () => inner,
  }) as unknown as FileSystemDirectoryHandle;

/** The files of a tab that was closed just now may be held for another moment. */
async function whenLetGo<Result>(open: () => Promise<Result>): Promise<Result> {
  for (let tries = 1; ; tries++) {
    try {
      return await open();
    } catch (error) {
      if ((error as Error).name !== 'NoModificationAllowedError' || tries === 30) {
        throw error;
      }
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
  }
}

async function openAnswersFile(): Promise<FileSystemSyncAccessHandle> {
  const folder = await navigator.storage.getDirectory();
  const file = await folder.getFileHandle(ANSWERS_FILE, { create: true });

  return file.createSyncAccessHandle();
}

/** Hands them over once the page has had a moment to keep what was typed just now. The other tab goes on asking. */
async function handOver(): Promise<void> {
  const { pending } = await navigator.locks.query();
  if (!releaseLock || !pending?.some(({ name }) => name === DATABASES_LOCK)) {
    return;
  }
  const waited = performance.now() - toldPage;
  if (waited > LONGEST_GOODBYE) {
    toldPage = performance.now();
    post('leaving');
  } else if (waited > TIME_TO_KEEP) {
    toldPage = -Infinity;
    letGo();
    post({ state: 'elsewhere' });
  }
}

/** Other tabs wait for it, and don't count the databases as taken. */
function fallAsleep(): void {
  stayAwake();
  fallingAsleep = setTimeout(
    () =>
      enqueue(async () => {
        if (fallingAsleep && releaseLock) {
          letGo();
          post({ state: 'left' });
        }
      }),
    UNTIL_SLEEP,
  );
}

function stayAwake(): void {
  clearTimeout(fallingAsleep);
  fallingAsleep = undefined;
}

/** Waits for nothing: the worker of a page that was left may fall asleep at any moment. */
function letGo(): void {
  answersFile?.close();
  answersFile = undefined;
  databases.forEach((database) => database.close());
  databases.clear();
  pool?.pauseVfs();
  releaseLock?.();
  releaseLock = undefined;
}

/** Without the databases there is no answer: the page sends the call again when it has them. */
async function answer({ id, ...request }: DbRequest & { id: number }): Promise<void> {
  if (!releaseLock) {
    return;
  }
  try {
    startAnswers.prepareFor(request);
    const results = await run(request);
    answers.push({ id, results });
    if (results.some(({ changes }) => changes)) {
      settleSoon();
    }
  } catch (error) {
    const { name, message } = error as Error;
    answers.push({ id, error: { name, message } });
  }
}

/** Has the disk itself keep what was written: then a power cut costs no more than the last second. */
function settleSoon(): void {
  settling ??= setTimeout(() => {
    settling = undefined;
    enqueue(async () => databases.forEach((database) => database.settle()));
  }, 1000);
}

async function run(request: DbRequest): Promise<DbResult[]> {
  const file = `/${request.database}.db`;
  if (request.remove) {
    databases.get(file)?.close();
    databases.delete(file);
    pool!.getFileNames().forEach((name) => name.startsWith(file) && pool!.unlink(name));
    // Whoever removes an account wants nothing of it to be left, in the journals of other databases either.
    databases.forEach((database) => database.settle(true));
    return [];
  }
  return (databases.get(file) ?? (await open(file))).run(request);
}

async function open(file: string): Promise<OpenDatabase> {
  const files = pool!.getFileNames();
  // Each database needs a place for itself and one for its journal. A full device gives no new ones.
  const missing = [file, `${file}-wal`].filter((name) => !files.includes(name));
  await pool!.reserveMinimumCapacity(files.length + missing.length);

  const db = new pool!.OpfsSAHPoolDb(file);
  try {
    // In this order: a journal of this kind needs the exclusive mode.
    db.exec('pragma locking_mode=exclusive; pragma journal_mode=wal; pragma synchronous=normal');
    if (!file.startsWith('/site-')) {
      // What is deleted here concerns people who may have left the device. Databases of sites are removed as a whole.
      db.exec('pragma secure_delete=on');
    }
    const database = new OpenDatabase(db, new SpareRoom(engine, db));
    databases.set(file, database);

    return database;
  } catch (error) {
    db.close();
    throw error;
  }
}
