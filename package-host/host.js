// Shows one package of the app: web pages that belong together, with their scripts and storage. The app hands over the
// package's files; this page's worker asks for them as the pages need them. Nothing here knows an account.

const app = window.parent;
const tellApp = (message) => app.postMessage(message, 'APP_ORIGIN');
tellApp({ starting: true });

// Pages look for their frames upwards. This is where they stop: the app is out of their reach.
window.parent = window;

/** What pages have saved lies here until the app has it, also when this page or the browser ends. */
const SAVED = 'saved for the app/';
/** Packages may fill the whole storage. This entry keeps some room there for what they save, in letters. */
const ROOM = 'room for what is saved';
const ROOM_SIZE = 500_000;
/** Where the worker serves the files of this page. */
let folder;
/** Whether the worker can't read files by itself. */
let needsBytes;
let shown = { files: new Map() };
let lastTime = 0;
/** Whether what pages save is worth nothing any more. */
let isOutdated = false;

/** For start pages of ours, which find it as `parent.packageHost`. The README tells more. */
window.packageHost = {
  /** What the app has handed over for the start page. */
  get data() {
    return shown.data;
  },
  /** Gets what the app tells. */
  onmessage: undefined,
  /** Tells the app something, if it is still there. */
  tell: (message) => tellApp({ message }),
  /** Hands something to the app, for good. Answers whether it is safe. */
  save(value) {
    if (isOutdated) {
      return true;
    }
    // The clock may have been set back, and the newest value counts.
    lastTime = Math.max(Date.now(), lastTime + 1);
    const saved = { key: `${SAVED}${shown.owner}/${lastTime}`, value: JSON.stringify(value) };
    tellApp({ saved: [saved] });
    return store(saved);
  },
  /** The cookies of the pages, while the package is shown. */
  get cookies() {
    return (shown.cookies ??= new Map());
  },
  /** What pages in windows of their own do when the package ends. */
  endings: new Set(),
  /** As `core-iframe` understands it. */
  endFullScreen: () => tellApp('exitFullScreen'),
  findFrame,
  leadFrame,
  ledFrame,
  watchFrames,
  serveWritten,
  /** Where pages can load a file of the package without this page's worker. */
  addressOf(url) {
    const start = location.origin + location.pathname + folder;
    const path = url.startsWith(start) ? decodePath(url.slice(start.length)) : '';
    const file = fileAt(path);

    return file && URL.createObjectURL(new Blob([file], { type: typeOf(path) }));
  },
};

window.addEventListener('message', ({ source, origin, data }) => {
  if (source !== app || origin !== 'APP_ORIGIN') {
    return;
  }
  if (data.files) {
    isOutdated = !!data.isNewer;
    endPackage();
    isOutdated = false;
    shown = data;
    lastTime = data.savedUntil;
    const frame = document.createElement('iframe');
    frame.allowFullscreen = true;
    frame.src = folder + data.start;
    document.body.replaceChildren(frame);
  } else if (data.stored?.startsWith(SAVED)) {
    localStorage.removeItem(data.stored);
    keepRoom();
  } else if (data.close) {
    endPackage();
    tellApp({ closed: true });
  } else if (data.clear) {
    clearOrigin().then(() => tellApp({ cleared: true }));
  } else if ('message' in data) {
    window.packageHost.onmessage?.(data.message);
  }
});

window.addEventListener('pagehide', endPackage);

/** Pages save when they go. Those in other windows go first: they need what is here. */
function endPackage() {
  window.packageHost.endings.forEach((end) => end());
  document.body.replaceChildren();
}

const workers = navigator.serviceWorker;
workers.addEventListener('message', async ({ data, ports: [port] }) => {
  if (port) {
    port.postMessage(await findFile(data).catch(() => undefined));
  } else {
    ({ folder, needsBytes } = data);
    tellApp({ ready: true, saved: findSaved(), findsUnpacked: true });
  }
});
workers.startMessages();
startWorker().catch(() => tellApp({ refused: true }));
keepRoom();

/** A file of the package. Hundreds of them may lie in one. Scripts that put addresses together often write "//". */
function fileAt(address) {
  const { files, unpacked } = shown;
  const path = address.split('/').filter(Boolean).join('/');
  const place = unpacked?.places.get(path);

  return files.get(path) ?? (place && unpacked.content.slice(...place));
}

/** The same, or what the worker needs of it. */
async function findFile({ path, from, to }) {
  const file = fileAt(path);
  if (!file || !needsBytes) {
    return file;
  }

  return to === undefined ? { size: file.size } : file.slice(from, to).arrayBuffer();
}

async function startWorker() {
  const registrations = await workers.getRegistrations();
  const foreign = registrations.filter(({ scope }) => scope !== new URL('.', location).href);
  await Promise.all(foreign.map((registration) => registration.unregister()));
  // Where no worker is allowed, some browsers answer with nothing instead of a failure; then none gets ready.
  if (!(await workers.register('sw.js', { updateViaCache: 'none' }))) {
    throw new Error('No worker');
  }
  (await workers.ready).active.postMessage(new Blob(['hello']));
}

function store({ key, value }) {
  try {
    localStorage.setItem(key, value);
    return true;
  } catch {
    localStorage.removeItem(ROOM);
  }
  try {
    localStorage.setItem(key, value);
    return true;
  } catch {
    return false;
  } finally {
    keepRoom();
  }
}

/** Takes the room that is kept, less what is saved in it by now. */
function keepRoom() {
  const taken = findSaved().reduce((sum, { key, value }) => sum + key.length + value.length, 0);
  const size = Math.max(0, ROOM_SIZE - taken);
  try {
    if (!(localStorage.getItem(ROOM)?.length >= size)) {
      localStorage.setItem(ROOM, ' '.repeat(size));
    }
  } catch {
    // It was full before.
  }
}

/** What the app doesn't have yet, in the order in which it was saved. */
function findSaved() {
  const keys = Object.keys(localStorage).filter((key) => key.startsWith(SAVED));

  return keys.sort().map((key) => ({ key, value: localStorage.getItem(key) }));
}

/** The account has left this device, and takes with it what its packages have stored. */
async function clearOrigin() {
  endPackage();
  localStorage.clear();
  sessionStorage.clear();
  const files = await navigator.storage.getDirectory();
  const removals = [
    ...(await indexedDB.databases()).map(({ name }) => deleteDatabase(name)),
    ...(await caches.keys()).map((name) => caches.delete(name)),
    ...(await Array.fromAsync(files.keys())).map((name) =>
      files.removeEntry(name, { recursive: true }),
    ),
    ...((await window.cookieStore?.getAll()) ?? []).map((cookie) => cookieStore.delete(cookie)),
  ];
  await Promise.allSettled(removals);
  // This comes last: without a connection, nothing else opens this page again.
  await Promise.all((await workers.getRegistrations()).map((worker) => worker.unregister()));
}

function deleteDatabase(name) {
  return new Promise((resolve) => {
    const request = indexedDB.deleteDatabase(name);
    // One that is still in use goes as soon as it isn't.
    request.onsuccess = request.onerror = request.onblocked = resolve;
  });
}
