import { CoreError } from '@/services/errors/errors';
import { Translate } from '@/services/lang/translate';
import { notReachedError } from '@/services/sites/failures';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';

/** Up to this size a file comes in one piece, which is faster. */
export const SMALL_FILE = 256 * 1024;
/** For so long nothing may come before a connection counts as lost. */
const LONGEST_SILENCE = 60_000;
const MOST_TRIES = 4;

export interface DownloadOptions {
  signal: AbortSignal;
  /** Gives up when the file is larger than this, before it is loaded. */
  maxSize?: number;
  /** Called as the file comes in. The total is 0 when the server doesn't tell it. */
  onProgress?(loaded: number, total: number): void;
}

export interface DownloadedContent {
  mimetype: string;
  content: Blob | ReadableStream<Uint8Array>;
}

/** Loads a file. A large one comes as a stream, which goes on where a lost connection has cut it off. */
export async function download(url: string, options: DownloadOptions): Promise<DownloadedContent> {
  const response = await request(url, options.signal);
  if (!response.ok) {
    throw new CoreError(Translate.instant('core.errorfilegone'));
  }
  const mimetype = response.headers.get('content-type') ?? '';
  const size = Number(response.headers.get('content-length'));
  if (options.maxSize !== undefined && !(size && size <= options.maxSize)) {
    await response.body?.cancel();
    throw new CoreError('The file is too large to be loaded without a question');
  }

  return {
    mimetype,
    content:
      size && size <= SMALL_FILE
        ? await arrival(response.blob(), options.signal)
        : streamOf(url, response, size, options),
  };
}

async function request(url: string, signal: AbortSignal, headers?: HeadersInit): Promise<Response> {
  const options: RequestInit = { signal, headers, credentials: 'omit', priority: 'low' };
  const response = await arrival(fetch(url, options), signal);
  if (response.status >= 500) {
    throw notReachedError();
  }

  return response;
}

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
  let reader: ReadableStreamDefaultReader<Uint8Array> = response.body!.getReader();
  let loaded = 0;
  let tries = 1;

  const readOn = async (): Promise<Uint8Array | undefined> => {
    try {
      const { value } = await arrival(reader.read(), signal);
      tries = 1;
      return value;
    } catch (error) {
      void reader.cancel().catch(() => undefined);
      if (signal.aborted || !size || tries++ === MOST_TRIES) {
        throw error;
      }
      await CoreWait.wait(1000 * tries);
      reader = (await requestRest(url, loaded, size, signal)) ?? reader;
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
  loaded: number,
  size: number,
  signal: AbortSignal,
): Promise<ReadableStreamDefaultReader<Uint8Array> | undefined> {
  const response = await request(url, signal, { Range: `bytes=${loaded}-` }).catch(() => undefined);
  if (!response) {
    return undefined;
  }
  if (response.headers.get('content-range') !== `bytes ${loaded}-${size - 1}/${size}`) {
    await response.body?.cancel();
    throw new CoreError(Translate.instant('core.errorfilegone'));
  }

  return response.body!.getReader();
}
