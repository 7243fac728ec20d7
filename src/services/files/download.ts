import { firstValueFrom, fromEvent, merge, timer } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { isNotReached, notReachedError, SiteClosedError } from '@/services/sites/failures';
import { SITE_CLOSED_STATUSES } from '@/services/sites/protocol.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreUtils } from '@/services/util/utils';
import { CoreMimetypeUtils } from './mimetype-utils';

/** Up to this size a file comes in one piece, which is faster. */
const SMALL_FILE = 256 * 1024;
/** For so long nothing may come before a connection counts as lost. */
const LONGEST_SILENCE = 60_000;
/** The same for the rest of a file, of which several are asked for. */
const LONGEST_WAIT_FOR_REST = 15_000;
/** How long a small file may take to come in: many share the line, which may be slow. */
const LONGEST_ARRIVAL = 3 * LONGEST_SILENCE;
/** Trains have tunnels. Tries are counted, not minutes: while the device sleeps, nothing is tried. */
const MOST_TRIES = 15;
/** Between two tries, in milliseconds. */
const LONGEST_PAUSE = 5000;
/** The same when the device knows that it is offline. It tells when that is over. */
const OFFLINE_PAUSE = 20_000;

export interface DownloadOptions {
  signal: AbortSignal;
  site: CoreSite;
  /** In bytes, as the site lists it; absent or 0 when unknown. */
  size?: number;
  /** Gives up when the file is larger than this, before it is loaded. */
  maxSize?: number;
  /** Called as the file comes in. The total is 0 when the server doesn't tell it. */
  onProgress?(loaded: number, total: number): void;
}

export interface DownloadedContent {
  mimetype: string;
  content: Blob | ReadableStream<Uint8Array>;
}

/** The site doesn't have the file any more, or the person may not have it. */
export class FileIsGone extends CoreError {}

/** The file has become another one while it came in. */
export class FileHasChanged extends CoreError {}

/** The file is larger than `maxSize`. */
export class FileIsTooLarge extends CoreError {}

/** Loads a file, as the site has it now. A large one comes as a stream, which goes on where a lost connection has cut it off. */
export async function download(url: string, options: DownloadOptions): Promise<DownloadedContent> {
  const first = await load(url, options);
  if (first.response.ok && !mayBeOfNetwork(first, options.size)) {
    return first;
  }

  // What comes after the site has answered is its own.
  await discard(first);
  await requireSite(options.site);
  const own = await load(url, options);
  if (!own.response.ok) {
    throw new FileIsGone(Translate.instant('core.errorfilegone'));
  }
  if (isInPlaceOf(url, own, options.size)) {
    await discard(own);
    throw notReachedError();
  }

  return own;
}

interface Answer extends DownloadedContent {
  response: Response;
  /** In bytes; 0 when the server doesn't tell it. */
  size: number;
}

async function load(url: string, options: DownloadOptions): Promise<Answer> {
  // The browser may have an older one, which the site has to confirm.
  const response = await request(url, { signal: options.signal, cache: 'no-cache' });
  const mimetype = response.headers.get('content-type')?.toLowerCase() ?? '';
  const length = response.headers.get('content-length');
  const size = Number(length);
  if (response.ok && options.maxSize !== undefined && !(size && size <= options.maxSize)) {
    await response.body?.cancel();
    throw new FileIsTooLarge('The file is too large to be loaded without a question');
  }
  if ((length ? size : options.size || Infinity) <= SMALL_FILE) {
    const content = await arrival(response.blob(), options.signal, LONGEST_ARRIVAL);
    // What was compressed on the way has another length there, or none.
    return { response, mimetype, size: content.size, content };
  }

  // Sites change their web pages on the way.
  const wholeSize = size || (!isWebPage(mimetype) && options.size) || 0;

  return { response, mimetype, size, content: streamOf(url, response, wholeSize, options) };
}

async function discard({ content }: Answer): Promise<void> {
  if (content instanceof ReadableStream) {
    await content.cancel();
  }
}

async function request(
  url: string,
  options: RequestInit & { signal: AbortSignal },
  longestSilence = LONGEST_SILENCE,
): Promise<Response> {
  const silence = new AbortController();
  const signal = AbortSignal.any([options.signal, silence.signal]);
  const response = await arrival(
    fetch(url, { credentials: 'omit', priority: 'low', ...options, signal }),
    options.signal,
    longestSilence,
  ).catch((error) => {
    // Browsers have few connections to a site, and others need them.
    silence.abort();
    throw error;
  });
  if (SITE_CLOSED_STATUSES.includes(response.status)) {
    throw new SiteClosedError();
  }
  // No site answers nothing for a file.
  if (response.status >= 500 || response.status === 204) {
    throw notReachedError();
  }

  return response;
}

/**
 * The networks of trains and hotels answer with a page or a few words of theirs, whatever is asked for, until somebody has signed
 * in there. Asking the site about each file would take long, so this tells which answers may be such a one.
 */
function mayBeOfNetwork({ mimetype, size, content }: Answer, listedSize = 0): boolean {
  if (size && size === listedSize) {
    return false;
  }
  const mayBeText = !mimetype || /^text\/plain|json/.test(mimetype);
  const hasOtherSize = content instanceof Blob && listedSize > 0;

  return isWebPage(mimetype) || (size <= SMALL_FILE && (mayBeText || hasOtherSize));
}

/**
 * Whether this isn't the file, though the site can be reached: nothing, a page such as its sign-in, or the words of a filter on
 * the way.
 */
function isInPlaceOf(url: string, answer: Answer, listedSize = 0): boolean {
  const { response, mimetype, size, content } = answer;
  if (content instanceof Blob && !size) {
    return listedSize > 0;
  }
  if (size && size === listedSize) {
    return false;
  }
  const extension = CoreMimetypeUtils.guessExtensionFromUrl(url);
  const isElsewhere =
    response.redirected && CoreMimetypeUtils.guessExtensionFromUrl(response.url) !== extension;
  if (isElsewhere && isWebPage(mimetype)) {
    return true;
  }
  const type = CoreMimetypeUtils.getMimeType(extension) ?? '';
  const isTextFile = !type || /^text\/|json$|xml$/.test(type);
  // Some sites call every text a page, and what they don't know a plain text. They change their own pages on the way.
  if (isTextFile ? isWebPage(mimetype) : mimetype.startsWith('text/plain')) {
    // Plain texts are often compressed on the way, and have no size then: it shows once they are here.
    const isSizeKnown = isWebPage(mimetype) || size > 0;

    return listedSize > 0 && isSizeKnown && !isWebPage(type);
  }

  return isTextFile
    ? mimetype.includes('json') && !/json|^$/.test(type)
    : /html|json/.test(mimetype);
}

const isWebPage = (mimetype: string) => mimetype.includes('html');

/** Fails when the site can't be reached. */
async function requireSite(site: CoreSite): Promise<void> {
  try {
    await site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY });
  } catch (error) {
    if (isNotReached(error)) {
      throw error;
    }
  }
}

/** What comes over the connection. Says in plain words that the connection is gone. */
async function arrival<Result>(
  operation: Promise<Result>,
  signal: AbortSignal,
  longestSilence = LONGEST_SILENCE,
): Promise<Result> {
  try {
    return await CoreUtils.timeoutPromise(operation, longestSilence);
  } catch (error) {
    throw signal.aborted ? error : notReachedError();
  }
}

function streamOf(
  url: string,
  response: Response,
  size: number,
  options: DownloadOptions,
): ReadableStream<Uint8Array> {
  const { signal, onProgress } = options;
  const version = versionOf(response);
  let reader: ReadableStreamDefaultReader<Uint8Array> = response.body!.getReader();
  let loaded = 0;
  /** Where in the file the reader is: before what is loaded, if the server only sends whole files. */
  let position = 0;
  let tries = 0;
  const tellsSize = response.headers.has('content-length');
  /** Where a whole answer has ended before the size that the site lists. */
  let end: number | undefined;

  const goOn = async (error: unknown): Promise<void> => {
    void reader.cancel().catch(() => undefined);
    while (size && tries < MOST_TRIES) {
      await pause(++tries, signal);
      const rest = await requestRest(url, { loaded, size, version }, options);
      if (rest) {
        reader = rest.body.getReader();
        position = rest.from;
        size = rest.size;
        end = rest.from ? undefined : end;
        return;
      }
    }
    throw error;
  };

  const read = async (): Promise<Uint8Array | undefined> => {
    for (;;) {
      try {
        const { value } = await arrival(reader.read(), signal);
        // The list may be older than the file: what ends twice at the same place is whole. What stands in its place is short.
        const isWhole = position === loaded && loaded === end && loaded > SMALL_FILE;
        if (value || loaded >= size || (isWhole && !tellsSize)) {
          return value;
        }
        end = loaded;
        // Where the server doesn't tell the size, Safari takes what broke off for the whole.
        throw notReachedError();
      } catch (error) {
        signal.throwIfAborted();
        await goOn(error);
      }
    }
  };

  return new ReadableStream<Uint8Array>({
    async pull(controller) {
      let piece: Uint8Array | undefined;
      do {
        piece = await read();
        if (!piece) {
          return controller.close();
        }
        position += piece.length;
      } while (position <= loaded);

      const fresh = position - loaded;
      // A copy: of a part of some memory, Safari writes all of that memory.
      controller.enqueue(piece.slice(piece.length - fresh));
      loaded = position;
      tries = 0;
      onProgress?.(loaded, size);
    },
    cancel: () => reader.cancel(),
  });
}

/** Ends early when the device is online again. */
async function pause(tries: number, signal: AbortSignal): Promise<void> {
  const end = CoreNetwork.isOnline()
    ? timer(Math.min(1000 * tries, LONGEST_PAUSE))
    : merge(timer(OFFLINE_PAUSE), CoreNetwork.reached);
  await firstValueFrom(merge(end, fromEvent(signal, 'abort')));
  signal.throwIfAborted();
}

/** The rest of the file, or all of it; nothing when there is no connection yet. Fails when the file is another one by now. */
async function requestRest(
  url: string,
  { loaded, size, version }: { loaded: number; size: number; version: string | null },
  { signal, site }: DownloadOptions,
): Promise<{ body: ReadableStream<Uint8Array>; from: number; size: number } | undefined> {
  const headers = { Range: `bytes=${loaded}-` };
  try {
    const options = { signal, headers, cache: 'no-store' } as const;
    const response = await request(url, options, LONGEST_WAIT_FOR_REST);
    // Not every server lets apps read the range.
    const range = response.headers.get('content-range');
    if (range === `bytes */${loaded}`) {
      // There is no more: the site's list is older than the file.
      return { body: new Response('').body!, from: loaded, size: loaded };
    }
    const from = range || response.status === 206 ? loaded : 0;
    const isSame =
      !!version &&
      versionOf(response) === version &&
      (range
        ? range === `bytes ${from}-${size - 1}/${size}`
        : !from || Number(response.headers.get('content-length')) === size - from);
    if (isSame) {
      return { body: response.body!, from, size };
    }
    await response.body?.cancel();
    await requireSite(site);
  } catch {
    return undefined;
  }
  throw new FileHasChanged(Translate.instant('core.errordownloading'));
}

/** Differs between two contents of a file, also of one size. Nothing when the server doesn't tell. */
function versionOf({ headers }: Response): string | null {
  return headers.get('etag') ?? headers.get('last-modified');
}
