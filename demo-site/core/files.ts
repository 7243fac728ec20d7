import { createHash, createHmac } from 'node:crypto';
import type { ServerResponse } from 'node:http';
import { meet } from './faults.ts';
import type { SiteRequest } from './http.ts';
import { bearerToken, personInBrowser, signedInPerson } from './login.ts';
import type { Person } from './people.ts';
import { refuse } from './refusal.ts';
import type { DemoSite } from './site.ts';
import { languageOf } from './text.ts';

export interface FileRequest {
  contextid: number;
  component: string;
  area: string;
  itemid: number;
  /** The folders and the name, without a "/" at the start. */
  path: string;
  /** Absent when nobody is signed in. */
  user?: Person;
}

/** Nothing when there is no such file. Its type follows from the end of its name. */
export type FileAnswer = { filename: string; content: Uint8Array | string } | undefined;

/** The address of a file, as the site's answers give it. */
export function fileUrl(site: DemoSite, file: Omit<FileRequest, 'user'>): string {
  const { contextid, component, area, itemid, path } = file;
  const name = path.split('/').map(encodeURIComponent).join('/');
  return `${site.url}/pluginfile/${contextid}/${component}/${area}/${itemid}/${name}`;
}

/** The key that opens files for somebody, and nothing else. */
export function fileKey(site: DemoSite, person: Person): string {
  return createHmac('sha256', site.state.fileSecret).update(String(person.id)).digest('hex');
}

/** Answers `pluginfile/...` and `tokenpluginfile/<key>/...`. */
export async function sendFile(
  site: DemoSite,
  request: SiteRequest,
  response: ServerResponse,
): Promise<void> {
  const fault = site.faults.take('file');
  await meet(fault);
  const parts = request.path.split('/').slice(1).map(decodeURIComponent);
  let user = signedInPerson(site, bearerToken(request)) ?? personInBrowser(site, request);
  if (parts.shift() === 'tokenpluginfile') {
    const key = parts.shift();
    user = site.state.people.find(
      (person) => person.status === 'active' && fileKey(site, person) === key,
    );
    if (!user) {
      refuse('nopermissions');
    }
  }
  const [contextid, component, area, itemid, ...path] = parts;
  const feature = site.features.find((entry) => Object.hasOwn(entry.files ?? {}, component));
  if (!feature) {
    refuse('invalidrecord');
  }
  const call = site.call(feature, languageOf(request.incoming.headers['accept-language']));
  const file = feature.files![component](
    {
      contextid: Number(contextid),
      component,
      area,
      itemid: Number(itemid),
      path: path.join('/'),
      user,
    },
    call,
  );
  sendContent(request, response, file ?? refuse('invalidrecord'), fault?.kind === 'dropAfter');
}

/** Sends a file, or the range of it that was asked for. `breaksOff`: only the first half arrives. */
export function sendContent(
  request: SiteRequest,
  response: ServerResponse,
  file: NonNullable<FileAnswer>,
  breaksOff = false,
): void {
  const content =
    typeof file.content === 'string'
      ? Buffer.from(file.content)
      : Buffer.from(file.content.buffer, file.content.byteOffset, file.content.length);
  const headers = {
    'Content-Type': mimetypeOf(file.filename),
    'Accept-Ranges': 'bytes',
    'Cache-Control': 'private, max-age=600',
    ETag: `"${createHash('sha1').update(content).digest('base64url')}"`,
    'X-Content-Type-Options': 'nosniff',
    // What people have sent must not run as a page of this site.
    'Content-Security-Policy': "default-src 'none'; style-src 'unsafe-inline'; sandbox",
  };
  if (request.incoming.headers['if-none-match'] === headers.ETag) {
    response.writeHead(304, headers).end();
    return;
  }
  // A part only fits the parts that somebody has when those are of the same content.
  const isSame = (request.incoming.headers['if-range'] ?? headers.ETag) === headers.ETag;
  const range = isSame ? rangeOf(request.incoming.headers.range, content.length) : undefined;
  if (range === 'outside') {
    response.writeHead(416, { ...headers, 'Content-Range': `bytes */${content.length}` }).end();
    return;
  }
  const [start, end] = range ?? [0, content.length - 1];
  response.writeHead(range ? 206 : 200, {
    ...headers,
    'Content-Length': end - start + 1,
    ...(range && { 'Content-Range': `bytes ${start}-${end}/${content.length}` }),
  });
  if (breaksOff) {
    const half = content.subarray(start, Math.floor((start + end) / 2));
    response.write(half, () => response.destroy());
    return;
  }
  response.end(request.method === 'HEAD' ? undefined : content.subarray(start, end + 1));
}

function rangeOf(
  header: string | undefined,
  size: number,
): [start: number, end: number] | 'outside' | undefined {
  const [, first, last] = header?.match(/^bytes=(\d*)-(\d*)$/) ?? [];
  if (!first && !last) {
    return undefined;
  }
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(Number(last), size - 1) : size - 1;
  return start > end ? 'outside' : [start, end];
}

const mimetypes: Record<string, string> = {
  css: 'text/css',
  gif: 'image/gif',
  html: 'text/html; charset=utf-8',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  js: 'text/javascript; charset=utf-8',
  json: 'application/json',
  mp3: 'audio/mpeg',
  mp4: 'video/mp4',
  pdf: 'application/pdf',
  png: 'image/png',
  svg: 'image/svg+xml',
  txt: 'text/plain; charset=utf-8',
  wav: 'audio/wav',
  webm: 'video/webm',
  webp: 'image/webp',
  zip: 'application/zip',
};

export function mimetypeOf(filename: string): string {
  const extension = filename.split('.').pop()!.toLowerCase();
  return mimetypes[extension] ?? 'application/octet-stream';
}
