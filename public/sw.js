// The app's service worker. It keeps every file of the built app, so that the app starts without a connection,
// and serves the files that people have downloaded. Once it is active, all of the app works offline.

importScripts('serve-file.js');

// The build fills these in: all files of the app, each with a digest of its content.
// Under `npm start` there are none, and only downloaded files are served.
const VERSION = 'development';
const APP_FILES = {};
// How many bytes they have together.
const APP_SIZE = 0;
// Those of them that only the plug-ins of sites need.
const PLUGIN_FILES = [];
// The pages among them, whole. What stands between may change pages on the way, as some networks do that count visits.
const PAGES = {};

/** The web server's may differ from the one that was built. In place of its digest stands the time of its build. */
const CONFIGURATION = 'assets/env.json';

/** Earlier versions, whose names begin otherwise, have stored whatever the web server answered. */
const CHECKED = 'shell-checked-';
const SHELL = CHECKED + VERSION;
const isShell = './' in APP_FILES;

self.addEventListener('install', (event) => {
  if (isShell) {
    letBrowserServeScripts(event);
  }
  event.waitUntil((isShell ? storeApp() : Promise.resolve()).then(() => self.skipWaiting()));
});

self.addEventListener('activate', (event) => {
  event.waitUntil(self.clients.claim());
});

self.addEventListener('message', (event) => {
  const { startedFrom, needsPlugins, opensFileOf } = event.data;
  openingAccount = opensFileOf;
  if (needsPlugins && isShell) {
    event.waitUntil(storeFiles(PLUGIN_FILES));
  }
  if (startedFrom) {
    event.waitUntil(Promise.all([self.clients.claim(), removeOldVersions(startedFrom)]));
  }
});

self.addEventListener('push', (event) => {
  event.waitUntil(showPush(event.data));
});

self.addEventListener('notificationclick', (event) => {
  event.notification.close();
  event.waitUntil(openNotification(event.notification.data));
});

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const scope = self.registration.scope;
  const url = request.url.split(/[?#]/, 1)[0];
  if (request.method === 'POST' && url === `${scope}_share`) {
    event.respondWith(receiveFiles(request));
    return;
  }
  if (request.method !== 'GET' || !url.startsWith(scope)) {
    return;
  }

  const path = url.slice(scope.length);
  if (path.startsWith('_files/')) {
    event.respondWith(downloadedFile(path, request));
  } else if (request.mode === 'navigate') {
    // The addresses of all screens begin with the same page.
    const page = path in APP_FILES ? appFile(path, request) : appPage(request);
    event.respondWith(page.then(outsideFrames));
  } else if (isShell) {
    event.respondWith(appFile(path, request));
  }
});

/** Whether the site of the current account has plug-ins. The app says so by a cache of this name. */
const hasPlugins = () => caches.has('site-plugins');

/** The app's page. Only for plug-ins, its policy lets it run texts as code. */
async function appPage(request) {
  const [page, allowsScripts] = await Promise.all([
    isShell ? appFile('./', request) : fetch(request),
    hasPlugins(),
  ]);
  if (!allowsScripts || !page.ok || !page.headers.get('content-type')?.includes('html')) {
    return page;
  }

  const allow = (text) => text.replace("'wasm-unsafe-eval'", "'unsafe-eval'");
  const headers = new Headers([...page.headers].map(([name, value]) => [name, allow(value)]));
  headers.delete('content-length');

  return new Response(allow(await page.text()), { headers });
}

/** The page, for no frame: whoever holds the app in one could lead people in it. Not every web server says so. */
function outsideFrames(page) {
  const policy = "frame-ancestors 'none'";
  if (!page.ok || page.headers.get('content-security-policy') === policy) {
    return page;
  }
  const headers = new Headers(page.headers);
  headers.append('content-security-policy', policy);

  return new Response(page.body, { headers });
}

/** Newer browsers look for the scripts in the cache by themselves, so that a start doesn't wait for this worker. */
function letBrowserServeScripts(event) {
  const names = ['check-browser-*', 'chunk-*', 'main-*', 'polyfills-*', 'styles-*', 'worker-*'];
  event
    .addRoutes?.(names.map((urlPattern) => ({ condition: { urlPattern }, source: 'cache' })))
    .catch(() => undefined);
}

async function storeApp() {
  const unneeded = (await hasPlugins()) ? [] : PLUGIN_FILES;
  const files = Object.keys(APP_FILES).filter((file) => !unneeded.includes(file));
  const missing = await findMissing(files);
  // The app may run in this version already, and the worker have changed on its way.
  const isUsed = missing.every((file) => PLUGIN_FILES.includes(file));
  try {
    await requireRoom(missing.length / files.length);
    await storeFiles(files);
  } catch (error) {
    if (isFull(error) && !isUsed) {
      await caches.delete(SHELL);
    }
    throw error;
  }
}

async function findMissing(files) {
  const cache = await caches.open(SHELL);
  const stored = new Set((await cache.keys()).map(({ url }) => url));

  return files.filter((file) => !stored.has(new URL(keyOf(file), location).href));
}

/** People need the last room of their device for what they write. In bytes. */
const ROOM_FOR_PEOPLE = 5e6;

/**
 * Fails before anything is loaded for nothing, where there is no room for this part of the app. Browsers don't tell how much there
 * really is, so this tries it.
 */
async function requireRoom(part) {
  if (part) {
    const cache = await caches.open(SHELL);
    const size = Math.ceil(APP_SIZE * part + ROOM_FOR_PEOPLE);
    await cache.put('room', new Response(new ArrayBuffer(size)));
    await cache.delete('room');
  }
}

const isFull = ({ name }) => name === 'QuotaExceededError';

/**
 * Over HTTP/1.1, browsers have six connections to a server. The page needs some of them: else its screens would wait until the
 * whole app is stored.
 */
const MOST_CONNECTIONS = 4;

/** What could not be stored lies here, in the cache of its version. */
const MISSING = 'missing-file';

/** Stores the files side by side. After an interruption it goes on where it stopped; unchanged files are taken over. */
async function storeFiles(files) {
  const cache = await caches.open(SHELL);
  const versions = await findVersions();
  const unchecked = versions.filter((name) => !name.startsWith(CHECKED));
  const store = async (file) => {
    const key = keyOf(file);
    if (await cache.match(key)) {
      return;
    }
    try {
      await cache.put(
        key,
        pageOf(file) ?? (await findFormer(file, unchecked)) ?? (await load(file)),
      );
    } catch (error) {
      await cache.put(MISSING, new Response(file));
      throw error;
    }
  };

  // While it still can't be had, the others aren't loaded again and again for nothing.
  const missing = await (await cache.match(MISSING))?.text();
  if (files.includes(missing)) {
    await store(missing);
  }

  const left = [...files];
  const storeOneByOne = async () => {
    while (left.length) {
      await store(left.shift());
    }
  };

  // This worker's own scripts came in the same way.
  const loaded = performance.getEntriesByType('resource');
  const hasFewConnections = loaded.some(({ nextHopProtocol }) => nextHopProtocol === 'http/1.1');
  const count = hasFewConnections ? MOST_CONNECTIONS : files.length;
  const storing = Array.from({ length: count }, storeOneByOne);
  await Promise.all(storing).catch(async (error) => {
    if (isFull(error)) {
      left.length = 0;
      await Promise.allSettled(storing);
    }
    throw error;
  });
}

/**
 * Under which a file lies in the cache. Where the name changes with the content, it is the file's own address: only there
 * do browsers keep a script's compiled code.
 */
function keyOf(file) {
  return file in APP_FILES && !hasDigest(file) ? `${file}?${APP_FILES[file]}` : file;
}

function hasDigest(file) {
  return /^[\w-]+-[\w-]{8}\.\w+$/.test(file);
}

/** The caches of all versions that are stored, in the order in which they came. */
async function findVersions() {
  return (await caches.keys()).filter((name) => name.startsWith('shell-'));
}

/** A page that was opened before an update goes on with the files of its version, so these stay until it is closed. */
async function removeOldVersions(startedFrom) {
  const isOfThisVersion = startedFrom.slice(self.registration.scope.length) in APP_FILES;
  const pages = await self.clients.matchAll({ type: 'window', includeUncontrolled: true });
  if (pages.length > 1 || (isShell && !isOfThisVersion)) {
    return;
  }

  // One that is newer than this worker is still being stored.
  const versions = await findVersions();
  const old = isShell ? versions.slice(0, versions.indexOf(SHELL)) : versions;
  await Promise.all(old.map((name) => caches.delete(name)));
}

async function appFile(path, request) {
  const cache = await caches.open(SHELL);
  const stored =
    (await cache.match(keyOf(path))) ?? (await caches.match(path, { ignoreSearch: true }));
  if (stored) {
    return stored;
  }

  const response = await fetch(request);
  const isPicture = response.headers.get('content-type')?.startsWith('image/');
  if (response.ok && isPicture && path.startsWith('assets/icons/')) {
    // There are thousands of icons. Those that a site uses stay once they were loaded. A page is that of a train's network.
    await cache.put(path, response.clone());
  }

  return response;
}

function pageOf(file) {
  const headers = { 'Content-Type': 'text/html; charset=utf-8' };

  return file in PAGES ? new Response(PAGES[file], { headers }) : undefined;
}

/** The file as a former version has stored it. Wrong copies go, since browsers would find them first. */
async function findFormer(file, unchecked) {
  const key = keyOf(file);
  for (const name of unchecked) {
    const cache = await caches.open(name);
    const stored = await cache.match(key);
    if (stored && !(await isRight(file, stored))) {
      await cache.delete(key);
    }
  }

  return caches.match(key);
}

async function load(file) {
  // The page has just loaded some of them. Only names with a digest tell that those are the right ones.
  for (const cache of [hasDigest(file) ? 'default' : 'no-cache', 'reload']) {
    const response = await fetch(file, { cache });
    if (response.ok && (await isRight(file, response))) {
      return hasDigest(file) && !file.startsWith('worker-') ? toLasting(response) : response;
    }
  }
  throw new Error(`The web server has no ${file} of this version`);
}

/**
 * While an update is being uploaded, web servers answer with half of a file, with its former version, or with the app's page for
 * one that isn't there yet. What is stored here stays, so it has to be the right one.
 */
async function isRight(file, response) {
  const copy = response.clone();
  if (file === CONFIGURATION) {
    const { build } = (await copy.json().catch(() => undefined)) ?? {};
    return String(build?.compilationTime) === APP_FILES[file];
  }
  const digest = await crypto.subtle.digest('SHA-256', await copy.arrayBuffer());
  const letters = Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0'));

  return letters.join('').startsWith(APP_FILES[file]);
}

/**
 * Says that the file never changes, whatever the web server says: only then do browsers use the compiled code of a page's
 * scripts that they have kept. That of workers they keep only for answers of the server itself.
 */
function toLasting({ body, headers }) {
  const lasting = new Headers(headers);
  lasting.set('Cache-Control', 'max-age=31536000, immutable');

  return new Response(body, { headers: lasting });
}

/** What may wait for an answer of the person, beside what came first. */
const MOST_WAITING = { files: 100, bytes: 1e9 };

/**
 * Takes what another app hands over. Any web page could send something, too, so it only waits here: the app asks before it
 * keeps anything, about one delivery after the other. Pages that send without end don't fill the device.
 */
async function receiveFiles(request) {
  const files = (await request.formData()).getAll('files').filter((file) => file instanceof File);
  await navigator.locks.request('shared', async () => {
    const cache = await caches.open('shared');
    const waiting = (await cache.keys()).map(({ url }) => new URL(url).searchParams.get('size'));
    const sizes = [...waiting.map(Number), ...files.map(({ size }) => size)];
    const bytes = sizes.reduce((sum, size) => sum + size, 0);
    if (waiting.length && (sizes.length > MOST_WAITING.files || bytes > MOST_WAITING.bytes)) {
      return;
    }
    const delivery = crypto.randomUUID();
    await Promise.all(
      files.map((file, index) => {
        const details = new URLSearchParams({ name: file.name, size: file.size });
        return cache.put(`shared/${delivery}/${index}?${details}`, new Response(file));
      }),
    );
  });

  return Response.redirect(self.registration.scope, 303);
}

/** Shows what a site has pushed, and tells the open pages. Messages for somebody who has left the device are dropped. */
async function showPush(data) {
  let push;
  try {
    push = data.json();
  } catch {
    return;
  }
  const cache = await caches.open('notifications');
  const rules = await (await cache.match('rules'))?.json();
  // Only the site of an account knows the name under which it may push.
  if (!push || !Object.hasOwn(rules?.accounts ?? {}, push.site)) {
    return;
  }
  push.site = rules.accounts[push.site];

  const pages = await findPages();
  pages.forEach((page) => page.postMessage({ push }));
  if (await isBeingRead(push, pages)) {
    return;
  }
  const tag = tagOf(push);
  const isMore = !(await self.registration.getNotifications({ tag })).length;
  await self.registration.showNotification(plainText(push.title), {
    body: plainText(push.message),
    tag,
    renotify: true,
    silent: rules.isSilent,
    icon: 'assets/img/icon-192.png',
    data: { push },
  });
  if (!pages.length) {
    // The app counts anew when it is opened, for all accounts that got something. One message of each kind tells enough.
    const kind = [push.site, push.notif, push.name].map(encodeURIComponent).join();
    await cache.put(`missed?${kind}`, Response.json(push));
  }
  if (!pages.length && isMore) {
    const count = 1 + ((await (await cache.match('badge'))?.json()) ?? 0);
    await cache.put('badge', Response.json(count));
    await self.navigator.setAppBadge?.(count);
  }
}

/** Whether somebody looks at the conversation of a message. */
async function isBeingRead({ site, customdata }, pages) {
  const cache = await caches.open('notifications');
  const open = await (await cache.match('conversation'))?.json();

  return (
    open?.site === site &&
    open.id === customdata?.conversationid &&
    pages.some(({ visibilityState }) => visibilityState === 'visible')
  );
}

/** Sites may push markup, and devices show it as it is. Workers have no parser for it. */
function plainText(markup) {
  const signs = { lt: '<', gt: '>', quot: '"', '#39': "'", '#039': "'", nbsp: ' ', amp: '&' };

  return String(markup ?? '')
    .replace(/<\/?[a-z][^>]*>/gi, '')
    .replace(/&(#?\w+);/g, (text, name) => signs[name] ?? text);
}

/** The open pages of the app, the one used last first. Downloaded files that are shown have none of it. */
async function findPages() {
  const pages = await self.clients.matchAll({ type: 'window' });

  return pages.filter(({ frameType, url }) => frameType !== 'nested' && !url.includes('/_files/'));
}

/** A conversation shows its newest message only. */
function tagOf({ site, id, customdata }) {
  const conversation = customdata?.conversationid;

  return ['push', site, conversation ? `conversation ${conversation}` : (id ?? Date.now())].join(
    '|',
  );
}

/** The app may have to start first, so it finds the data of the notification in a cache. */
async function openNotification(data) {
  const cache = await caches.open('notifications');
  await cache.put('tapped', Response.json(data));

  const [page] = await findPages();
  page?.postMessage('notification tapped');
  await (page ? page.focus() : self.clients.openWindow('./'));
}

/** What would run with the rights of the app, by the name of what asks for it. */
const RUNNING = [
  'script',
  'worker',
  'sharedworker',
  'serviceworker',
  'audioworklet',
  'paintworklet',
];

/** Answers `_files/<path>` with the file `files/<path>` of the browser's private file system. */
async function downloadedFile(path, request) {
  if (RUNNING.includes(request.destination)) {
    // The policy of the app lets its own scripts run, and this file has its address.
    return new Response('Downloaded files run no scripts here', { status: 403 });
  }

  let name;
  let file;
  try {
    const names = path.slice('_files/'.length).split('/').map(decodeURIComponent);
    if (request.destination === 'document' && !(await mayOpenByAddress(names))) {
      return askToSignIn();
    }
    name = names.at(-1);
    file = await (isPacked(names) ? openPackedFile(names) : openFile(names));
  } catch {
    return new Response('Not found', { status: 404 });
  }

  // Downloads are stored under an id and their name.
  return serveFile(file, name.replace(/^[\da-f]{32}-/, ''), request.headers.get('range'), (type) =>
    // Downloaded pages may hold scripts. Without an origin of their own they could read every account's data.
    /html|xml/.test(type) ? { 'content-security-policy': 'sandbox allow-scripts' } : {},
  );
}

/** Whose file the app itself is opening. */
let openingAccount;

/**
 * Addresses of opened files stay in the browser's history. Those of people who have signed out open no more, whoever is
 * signed in now. The app says in a cache whose files do.
 */
async function mayOpenByAddress([folder, account]) {
  // A full device can't note that somebody has signed in again. So what they open in the app needs no note, once.
  const isOpenedByApp = account === openingAccount;
  openingAccount = undefined;
  if (folder !== 'sites' || isOpenedByApp || !(await caches.has('files'))) {
    return true;
  }
  const find = (name) => caches.match(name, { cacheName: 'files' });
  // The former version of the app may still run.
  const list = await (await find('owners'))?.json();

  return list ? list.includes(account) : !!(await find(`owners?id=${account}`));
}

function askToSignIn() {
  const [text, link] = self.navigator.language.startsWith('en')
    ? [
        'This file belongs to somebody who has signed out. Sign in again to open it.',
        'Go to the app',
      ]
    : [
        'Berkas ini milik seseorang yang sudah keluar. Masuk lagi untuk membukanya.',
        'Buka aplikasi',
      ];
  const page = `<!doctype html>
    <meta name="viewport" content="width=device-width" />
    <title>Tavrek</title>
    <body style="color-scheme: light dark; max-width: 24rem; margin: 30vh auto; padding: 0 1.5rem; font: 1.125rem/1.5 system-ui">
      <p>${text}</p>
      <p><a href="${self.registration.scope}">${link}</a></p>
    </body>`;

  return new Response(page, {
    status: 403,
    headers: { 'content-type': 'text/html; charset=utf-8' },
  });
}

async function openFile(names) {
  let folder = await navigator.storage.getDirectory();
  for (const part of ['files', ...names.slice(0, -1)]) {
    folder = await folder.getDirectoryHandle(part);
  }

  return (await folder.getFileHandle(names.at(-1))).getFile();
}

/** Many small downloads lie in one file: `sites/<id>/pool/packs/<pack>/<from>-<to>/<name>` are these bytes of the pack. */
function isPacked(names) {
  return names.length === 7 && names[2] === 'pool' && names[3] === 'packs';
}

async function openPackedFile(names) {
  const folder = names.slice(0, 4);
  const [pack, range] = names.slice(4);
  try {
    const [from, to] = range.split('-');
    return (await openFile([...folder, pack])).slice(from, to);
  } catch {
    // Most of the pack wasn't used any more, so this file has got its own.
    return openFile([...folder, `${pack}.${range}`]);
  }
}
