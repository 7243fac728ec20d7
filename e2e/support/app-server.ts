import { readFile } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, normalize } from 'node:path';

import { startPackageHost } from '../../tools/package-host.ts';
import type { CoreAppConfig } from '../../src/services/constants.ts';

const TYPES: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webmanifest': 'application/manifest+json',
};

/** Scripts and styles with a digest in their names, the database's code, and icons. */
const LASTING = /-[\w-]{8}\.(js|css)$|\.(wasm|svg)$/;

/** Those that the app's README asks for. */
const HEADERS = new Headers({
  'Content-Security-Policy': "frame-ancestors 'none'",
  'X-Content-Type-Options': 'nosniff',
});

/** Serves the built app as any web server would, under the configuration that a test wants. */
export class AppServer {
  /** Replaces values of the app's configuration. */
  configuration: Partial<CoreAppConfig> = {};
  /** Whether the app offers its services to tests. */
  isTesting = true;
  /** Whether the browser may keep the app's files, and so the code that it has made of them. */
  letsBrowserKeep = false;
  /** Whether it sends the headers that the app's README asks for. */
  sendsHeaders = true;
  /** Answers with these contents in place of the built files. */
  readonly replaced = new Map<string, string>();
  /** Leads from these addresses to others, as servers do that shorten them. */
  readonly redirected = new Map<string, string>();

  readonly folder: string;
  private server?: Server;
  private port = 0;
  private packages?: Awaited<ReturnType<typeof startPackageHost>>;

  constructor(folder = process.env.APP_FOLDER ?? 'dist/app') {
    this.folder = folder;
  }

  get url(): string {
    return `http://localhost:${this.port}/`;
  }

  /** After `stop` the server comes back under the same address. */
  async start(): Promise<void> {
    const server = createServer((request, response) => {
      const { pathname } = new URL(request.url!, this.url);
      const target = this.redirected.get(pathname);
      if (target) {
        response.writeHead(308, { Location: target }).end();
        return;
      }
      this.read(decodeURIComponent(pathname).slice(1)).then(
        ({ type, content }) => {
          if (this.letsBrowserKeep && LASTING.test(pathname)) {
            response.setHeader('Cache-Control', 'max-age=86400, immutable');
          }
          if (this.sendsHeaders) {
            response.setHeaders(HEADERS);
          }
          response.setHeader('Content-Type', type).end(content);
        },
        () => response.writeHead(404).end(),
      );
    });
    await new Promise<void>((resolve, reject) =>
      server.once('error', reject).listen(this.port, '127.0.0.1', resolve),
    );
    this.port = (server.address() as AddressInfo).port;
    this.server = server;
    this.packages = await startPackageHost(this.url);
  }

  async stop(): Promise<void> {
    const servers = [this.server, this.packages?.server].filter((server) => !!server);
    const stopped = servers.map((server) => new Promise((resolve) => server.close(resolve)));
    servers.forEach((server) => server.closeAllConnections());
    await Promise.all(stopped);
  }

  private async read(path: string): Promise<{ type: string; content: string | Buffer }> {
    if (path.startsWith('_files/')) {
      throw new Error('Only the service worker has downloaded files');
    }

    // Addresses of screens have no extension, and all begin with the same page.
    const file = extname(path) ? normalize(path) : 'index.html';
    const content = this.replaced.get(file) ?? (await readFile(join(this.folder, file)));
    const type = TYPES[extname(file)] ?? 'application/octet-stream';
    if (file !== 'assets/env.json') {
      return { type, content };
    }

    const { config, build } = JSON.parse(content.toString());
    const packageHost = this.packages && { url: this.packages.url, appUrl: this.url };
    return {
      type,
      content: JSON.stringify({
        build: { ...build, isTesting: this.isTesting },
        config: { ...config, packageHost, ...this.configuration },
      }),
    };
  }
}
