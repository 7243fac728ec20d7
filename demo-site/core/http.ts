import type { IncomingMessage, ServerResponse } from 'node:http';
import { Refusal } from './refusal.ts';

/** A request to one site: the path begins after the site's own address. */
export interface SiteRequest {
  incoming: IncomingMessage;
  method: string;
  path: string;
  query: URLSearchParams;
}

const bodyLimit = 64 * 1024 * 1024;

async function readBody(incoming: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of incoming) {
    size += chunk.length;
    if (size > bodyLimit) {
      throw new Refusal('filetoolarge');
    }
    chunks.push(chunk);
  }
  return Buffer.concat(chunks);
}

/** The record in the body. */
export async function readRecord(incoming: IncomingMessage): Promise<Record<string, unknown>> {
  try {
    const record = JSON.parse((await readBody(incoming)).toString() || '{}');
    if (record && typeof record === 'object' && !Array.isArray(record)) {
      return record;
    }
  } catch (error) {
    if (!(error instanceof SyntaxError)) {
      throw error;
    }
  }
  throw new Refusal('invalidparameter', undefined, { details: 'The body is no JSON record.' });
}

export async function readForm(incoming: IncomingMessage): Promise<FormData> {
  const headers = { 'content-type': incoming.headers['content-type'] ?? '' };
  const body = await readBody(incoming);
  try {
    return await new Response(new Uint8Array(body), { headers }).formData();
  } catch {
    throw new Refusal('invalidparameter', undefined, { details: 'The body is no form.' });
  }
}

/** Lets apps from any address in: nothing here trusts a browser's cookies, only the token in the header. */
export function allowApps(response: ServerResponse): void {
  response.setHeader('Access-Control-Allow-Origin', '*');
  response.setHeader(
    'Access-Control-Allow-Headers',
    'Authorization, Content-Type, Range, Write-Key',
  );
  response.setHeader('Access-Control-Allow-Methods', 'GET, HEAD, POST');
  response.setHeader(
    'Access-Control-Expose-Headers',
    'Accept-Ranges, Content-Length, Content-Range, ETag',
  );
  response.setHeader('Access-Control-Max-Age', '600');
}

export function sendJson(response: ServerResponse, answer: unknown, status = 200): void {
  const body = Buffer.from(JSON.stringify(answer));
  response.writeHead(status, {
    'Content-Type': 'application/json; charset=utf-8',
    'Content-Length': body.length,
    'Cache-Control': 'no-store',
  });
  response.end(body);
}

export function redirect(response: ServerResponse, location: string, status = 303): void {
  response.writeHead(status, { Location: location, 'Cache-Control': 'no-store' });
  response.end();
}
