import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';

const read = (file: string) => readFileSync(`package-host/${file}`, 'utf8');
const TYPES = { html: 'text/html', js: 'text/javascript' };

/**
 * What the server of packages offers: a page that takes packages from the app at this address only, and its worker, which
 * holds that same page.
 */
function packageHostFiles(appUrl: string): Record<string, string> {
  const shared = readFileSync('public/serve-file.js', 'utf8');
  const ownScripts = read('frames.js') + read('written-pages.js') + read('host.js');
  const host = shared + ownScripts.replaceAll('APP_ORIGIN', new URL(appUrl).origin);
  const page = read('index.html').replace('HOST_SCRIPT;', () => host);
  const worker = read('sw.js')
    .replace("HOST_PAGE = ''", () => `HOST_PAGE = ${JSON.stringify(page)}`)
    .replace("PAGE_SCRIPT = ''", () => `PAGE_SCRIPT = ${JSON.stringify(read('page.js'))}`);

  return { 'index.html': page, 'sw.js': shared + worker };
}

/** Writes the files for a web server of their own. */
export function writePackageHost(folder: string, appUrl: string): void {
  mkdirSync(folder, { recursive: true });
  Object.entries(packageHostFiles(appUrl)).forEach(([name, content]) =>
    writeFileSync(`${folder}/${name}`, content),
  );
}

/**
 * Serves them on this machine, for development and tests. Browsers find all names below "localhost" here. Answers the
 * pattern of their addresses.
 */
export async function startPackageHost(
  appUrl: string,
  port = 0,
): Promise<{ url: string; server: Server }> {
  const server = createServer(({ url = '' }, response) => {
    const name = url.split('?')[0].slice(1) || 'index.html';
    const content = packageHostFiles(appUrl)[name];
    if (content) {
      const type = TYPES[name.split('.')[1] as keyof typeof TYPES];
      response
        .setHeader('Content-Type', type)
        .setHeader('Content-Security-Policy', `frame-ancestors ${new URL(appUrl).origin}`)
        .setHeader('X-Content-Type-Options', 'nosniff')
        .end(content);
    } else {
      response.writeHead(404).end();
    }
  });
  await new Promise<void>((resolve) => server.listen(port, 'localhost', resolve));

  return { url: `http://*.localhost:${(server.address() as AddressInfo).port}/`, server };
}
