import { copyFileSync, mkdirSync, readFileSync, readdirSync, writeFileSync } from 'node:fs';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';

const SOURCES = 'package-host';
const SHARED = 'public/serve-file.js';
const FILES: Record<string, { file: string; type: string }> = {
  '/': { file: `${SOURCES}/index.html`, type: 'text/html' },
  '/host.js': { file: `${SOURCES}/host.js`, type: 'text/javascript' },
  '/sw.js': { file: `${SOURCES}/sw.js`, type: 'text/javascript' },
  '/serve-file.js': { file: SHARED, type: 'text/javascript' },
};

/** The page that shows packages. It takes them from the app at this address only. */
const pageFor = (appUrl: string) =>
  readFileSync(`${SOURCES}/index.html`, 'utf8').replace('APP_ORIGIN', new URL(appUrl).origin);

/** Writes the files for a web server of their own. */
export function writePackageHost(folder: string, appUrl: string): void {
  mkdirSync(folder, { recursive: true });
  readdirSync(SOURCES).forEach((file) => copyFileSync(`${SOURCES}/${file}`, `${folder}/${file}`));
  copyFileSync(SHARED, `${folder}/serve-file.js`);
  writeFileSync(`${folder}/index.html`, pageFor(appUrl));
}

/** Serves them on a free port of this machine, for development and tests. */
export async function startPackageHost(appUrl: string): Promise<{ url: string; server: Server }> {
  const server = createServer(({ url = '' }, response) => {
    const found = FILES[url.split('?')[0]];
    if (!found) {
      response.writeHead(404).end();
      return;
    }
    const content = found.type === 'text/html' ? pageFor(appUrl) : readFileSync(found.file);
    response.setHeader('Content-Type', found.type).end(content);
  });
  await new Promise<void>((resolve) => server.listen(0, 'localhost', resolve));

  return { url: `http://localhost:${(server.address() as AddressInfo).port}/`, server };
}
