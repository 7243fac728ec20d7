// The worker of the pages that show packages. Each page has the files of its own package, below its id, and is asked for
// them one by one. The page itself stands in this text, which no package can change, so it also opens without a connection.

/** The build puts `index.html` and `page.js` here. */
const HOST_PAGE = '';
const PAGE_SCRIPT = '';

/** Packages can register this worker for a part of the addresses, too. It then does the same there. */
const root = new URL('.', self.location).href;

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
self.addEventListener('message', ({ source }) => source.postMessage({ folder: `${source.id}/` }));

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const url = request.url.split(/[?#]/, 1)[0];
  if (request.method !== 'GET' || !url.startsWith(root)) {
    return;
  }
  const path = url.slice(root.length);
  event.respondWith(
    path
      ? packageFile(path, request)
      : new Response(HOST_PAGE, { headers: { 'content-type': 'text/html' } }),
  );
});

async function packageFile(address, request) {
  const [id, ...names] = address.split('/');
  const path = decodePath(names.join('/'));
  const page = await self.clients.get(id);
  const file = page && (await askFor(path, page));
  if (!file) {
    return new Response('Not found', { status: 404 });
  }
  const isPage = request.mode === 'navigate' && typeOf(path) === 'text/html';

  return serveFile(
    isPage ? await withScript(file) : file,
    path.split('/').at(-1),
    request.headers.get('range'),
    // Without an encoding, scripts and styles have that of their page.
    (type) => ({ 'content-type': type.split(';')[0] }),
  );
}

function askFor(path, page) {
  const { port1, port2 } = new MessageChannel();

  return new Promise((resolve) => {
    port1.onmessage = ({ data }) => resolve(data);
    page.postMessage({ path }, [port2]);
  });
}

/**
 * Puts our script into a page: after its doctype, without which browsers draw it as pages of the last century. The page
 * may have any encoding in which plain letters are one byte; others are left alone.
 */
async function withScript(file) {
  const start = new TextDecoder('latin1').decode(await file.slice(0, 2000).arrayBuffer());
  if (start.includes('\0')) {
    return file;
  }
  const beginning = /^(ï»¿)?((\s|<!--[^]*?-->|<\?[^]*?\?>)*<!doctype[^>]*>)?/i.exec(start)[0];

  return new Blob([
    file.slice(0, beginning.length),
    `<script>${PAGE_SCRIPT}</script>`,
    file.slice(beginning.length),
  ]);
}
