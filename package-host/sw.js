// The worker of the pages that show packages. Each page has the files of its own package, below its id, and is asked for
// them one by one. The page itself stands in this text, which no package can change, so it also opens without a connection.

/** The build puts `index.html` and `page.js` here. */
const HOST_PAGE = '';
const PAGE_SCRIPT = '';

/** In bytes. */
const READ_AT_ONCE = 2 ** 20;

/** Packages can register this worker for a part of the addresses, too. It then does the same there. */
const root = new URL('.', self.location).href;

self.addEventListener('install', () => self.skipWaiting());
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()));
self.addEventListener('message', async ({ data, source }) => {
  // In Safari, workers can't read any file while their page is inside that of another site.
  const needsBytes = data instanceof Blob && !(await data.text().catch(() => ''));
  source.postMessage({ folder: `${source.id}/`, needsBytes });
});

self.addEventListener('fetch', (event) => {
  const { request } = event;
  const url = request.url.split(/[?#]/, 1)[0];
  if (!url.startsWith(root)) {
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
  const found = page && (await askPage({ path }, page));
  if (!found) {
    return new Response('Not found', { status: 404 });
  }
  const file =
    found instanceof Blob
      ? found
      : new PageFile(found.size, async (from, to) => {
          const bytes = await askPage({ path, from, to }, page);
          return bytes ?? Promise.reject(new Error('The file can not be read'));
        });
  const shownType = request.mode === 'navigate' && typeOf(path);

  return serveFile(
    shownType === 'text/html' ? await withScript(file) : file,
    path.split('/').at(-1),
    request.headers.get('range'),
    (type) => ({
      // Without an encoding, scripts and styles have that of their page.
      'content-type': type.split(';')[0],
      // In a sandbox, browsers show a message in place of a PDF, and nothing leads back to the course.
      ...(shownType === 'application/pdf' && { 'content-disposition': 'attachment' }),
    }),
  );
}

function askPage(question, page) {
  const { port1, port2 } = new MessageChannel();

  return new Promise((resolve) => {
    port1.onmessage = ({ data }) => resolve(data);
    page.postMessage(question, [port2]);
  });
}

/** A file that only the page can read. It sends what is asked for, bit by bit: films are long. */
class PageFile {
  constructor(size, read) {
    this.size = size;
    this.read = read;
  }

  slice(start, end = this.size) {
    return new PageFile(end - start, (from, to) => this.read(start + from, start + to));
  }

  arrayBuffer() {
    return this.read(0, this.size);
  }

  /** For a `Response`, which takes all other files as they are. */
  get body() {
    const { size, read } = this;
    let at = 0;

    return new ReadableStream({
      async pull(controller) {
        const end = Math.min(at + READ_AT_ONCE, size);
        if (at < end) {
          controller.enqueue(new Uint8Array(await read(at, end)));
          at = end;
        }
        if (at === size) {
          controller.close();
        }
      },
    });
  }
}

/**
 * Puts our script into a page: after its doctype, without which browsers draw it as pages of the last century. The page
 * may have any encoding in which plain letters are one byte; others are left alone.
 */
async function withScript(file) {
  const content = new Uint8Array(await file.arrayBuffer());
  const start = new TextDecoder('latin1').decode(content.subarray(0, 2000));
  if (start.includes('\0')) {
    return file;
  }
  const { length } = /^(ï»¿)?((\s|<!--[^]*?-->|<\?[^]*?\?>)*<!doctype[^>]*>)?/i.exec(start)[0];
  const script = new TextEncoder().encode(`<script>${PAGE_SCRIPT}</script>`);
  const whole = new Uint8Array(content.length + script.length);
  whole.set(content.subarray(0, length));
  whole.set(script, length);
  whole.set(content.subarray(length), length + script.length);

  return Object.assign(whole, { size: whole.length });
}
