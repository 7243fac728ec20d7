// The worker of the pages that show packages. Each page has the files of its own package, below its id, and is asked for
// them one by one: nothing is kept here but the page itself, so that it also opens without a connection.

importScripts('serve-file.js');

const SHELL = ['./', 'host.js'];
const scope = self.registration.scope;

self.addEventListener('install', (event) => {
  const stored = caches.open('shell').then((cache) => cache.addAll(SHELL));
  event.waitUntil(stored.then(() => self.skipWaiting()));
});

self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));

self.addEventListener('message', ({ source }) =>
  source.postMessage({ folder: `${scope}${source.id}/` }),
);

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const url = request.url.split(/[?#]/, 1)[0];
  if (request.method !== 'GET' || !url.startsWith(scope)) {
    return;
  }
  const path = url.slice(scope.length);
  const isShell = SHELL.includes(path || './');
  event.respondWith(isShell ? shellFile(path || './', request) : packageFile(path, request));
});

/** The newest when there is a connection: it may know another address of the app. */
async function shellFile(path, request) {
  const cache = await caches.open('shell');
  try {
    const response = await fetch(request);
    if (response.ok) {
      await cache.put(path, response.clone());
      return response;
    }
  } catch {
    // Offline.
  }

  return (await cache.match(path)) ?? Response.error();
}

async function packageFile(address, request) {
  const [id, ...names] = address.split('/');
  const path = names.map(decodeURIComponent).join('/');
  const page = await self.clients.get(id);
  const file = page && (await askFor(path, page));

  return file
    ? serveFile(file, names.at(-1), request.headers.get('range'))
    : new Response('Not found', { status: 404 });
}

function askFor(path, page) {
  const { port1, port2 } = new MessageChannel();

  return new Promise((resolve) => {
    port1.onmessage = ({ data }) => resolve(data);
    page.postMessage({ path }, [port2]);
  });
}
