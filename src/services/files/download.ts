import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { isNotReached, notReachedError, SiteClosedError } from '@/services/sites/failures';
import { SITE_CLOSED_STATUS } from '@/services/sites/protocol.contract';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import type { CoreSite } from '@/services/sites/site';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import { CoreMimetypeUtils } from './mimetype-utils';

/** Up to this size a file comes in one piece, which is faster. */
export const SMALL_FILE = 256 * 1024;
/** For so long nothing may come before a connection counts as lost. */
const LONGEST_SILENCE = 60_000;
/** Between two tries to go on, in milliseconds. */
const LONGEST_PAUSE = 5000;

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

/** Loads a file, as the site has it now. A large one comes as a stream, which goes on where a lost connection has cut it off. */
export async function download(url: string, options: DownloadOptions): Promise<DownloadedContent> {
  // The browser may have an older one, which the site has to confirm.
  const response = await request(url, { signal: options.signal, cache: 'no-cache' });
  if (!response.ok) {
    throw new FileIsGone(Translate.instant('core.errorfilegone'));
  }
  const mimetype = response.headers.get('content-type') ?? '';
  const size = Number(response.headers.get('content-length'));
  if (options.maxSize !== undefined && !(size && size <= options.maxSize)) {
    await response.body?.cancel();
    throw new CoreError('The file is too large to be loaded without a question');
  }
  if (isWebPage(mimetype) && size !== options.size) {
    await requireSite(options.site);
  }

  return {
    mimetype,
    content:
      size && size <= SMALL_FILE
        ? await arrival(response.blob(), options.signal)
        : streamOf(url, response, size, options),
  };
}

async function request(
  url: string,
  options: RequestInit & { signal: AbortSignal },
): Promise<Response> {
  const response = await arrival(
    fetch(url, { credentials: 'omit', priority: 'low', ...options }),
    options.signal,
  );
  if (response.status >= 500) {
    throw response.status === SITE_CLOSED_STATUS ? new SiteClosedError() : notReachedError();
  }
  if (isOtherPage(url, response)) {
    void response.body?.cancel();
    throw notReachedError();
  }

  return response;
}

/**
 * Whether a web page has come in place of another file. The networks of trains and hotels answer so, whatever is asked for,
 * until somebody has signed in there.
 */
function isOtherPage(url: string, { ok, headers }: Response): boolean {
  const type = CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.guessExtensionFromUrl(url));

  return ok && !!type && !isWebPage(type) && isWebPage(headers.get('content-type') ?? '');
}

/** A web page may be the site's own, or that of such a network. There, the site can't be reached. */
async function requireSite(site: CoreSite): Promise<void> {
  try {
    await site.getPublicConfig({ readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY });
  } catch (error) {
    if (isNotReached(error)) {
      throw error;
    }
  }
}

const isWebPage = (mimetype: string) => mimetype.includes('html');

/** What comes over the connection. Says in plain words that the connection is gone. */
async function arrival<Result>(operation: Promise<Result>, signal: AbortSignal): Promise<Result> {
  try {
    return await CoreUtils.timeoutPromise(operation, LONGEST_SILENCE);
  } catch (error) {
    throw signal.aborted ? error : notReachedError();
  }
}

function streamOf(
  url: string,
  response: Response,
  size: number,
  { signal, onProgress }: DownloadOptions,
): ReadableStream<Uint8Array> {
  const version = versionOf(response);
  let reader: ReadableStreamDefaultReader<Uint8Array> = response.body!.getReader();
  let loaded = 0;
  let tries = 0;
  let lastArrival = Date.now();

  const readOn = async (): Promise<Uint8Array | undefined> => {
    try {
      const { value } = await arrival(reader.read(), signal);
      tries = 0;
      lastArrival = Date.now();
      return value;
    } catch (error) {
      void reader.cancel().catch(() => undefined);
      // Trains have tunnels: who began anew after each would never have a large file.
      const isLost = tries > 0 && Date.now() - lastArrival > LONGEST_SILENCE;
      if (signal.aborted || !size || isLost) {
        throw error;
      }
      await CoreWait.wait(Math.min(1000 * ++tries, LONGEST_PAUSE));
      reader = (await requestRest(url, { loaded, size, version }, signal)) ?? reader;
      return readOn();
    }
  };

  return new ReadableStream<Uint8Array>({
    async pull(controller) {
      const piece = await readOn();
      if (!piece) {
        return controller.close();
      }
      loaded += piece.length;
      onProgress?.(loaded, size);
      controller.enqueue(piece);
    },
    cancel: () => reader.cancel(),
  });
}

/** The rest of the file; nothing when there is no connection yet. Fails when the file is another one by now. */
async function requestRest(
  url: string,
  { loaded, size, version }: { loaded: number; size: number; version: string | null },
  signal: AbortSignal,
): Promise<ReadableStreamDefaultReader<Uint8Array> | undefined> {
  const headers = { Range: `bytes=${loaded}-` };
  const response = await request(url, { signal, headers, cache: 'no-store' }).catch(
    () => undefined,
  );
  if (!response) {
    return undefined;
  }
  const range = response.headers.get('content-range');
  if (
    !version ||
    versionOf(response) !== version ||
    range !== `bytes ${loaded}-${size - 1}/${size}`
  ) {
    await response.body?.cancel();
    throw new FileHasChanged(Translate.instant('core.errordownloading'));
  }

  return response.body!.getReader();
}

/** Differs between two contents of a file, also of one size. Nothing when the server doesn't tell. */
function versionOf({ headers }: Response): string | null {
  return headers.get('etag') ?? headers.get('last-modified');
}
