import type { FileContent } from './folders';
import { claimTabFolder, ownTabFolder } from './tab-folder';
import type { WriterAnswer, WriterPiece } from './writer-messages';

/** In bytes: more of a large file than this is never in memory. */
const PIECE = 4_000_000;

let worker: Worker | undefined;
let lastNumber = 0;

/** For browsers in which only workers can write, as Safari before 26. Answers the path of a new temporary file. */
export async function writeInWorker(content: FileContent): Promise<string> {
  await claimTabFolder();
  const path = `${ownTabFolder}/written-${++lastNumber}`;
  const writer = (worker ??= startWorker());
  const { port1: port, port2 } = new MessageChannel();
  writer.postMessage(['files', ...path.split('/')], [port2]);

  const listening = new AbortController();
  const failure = new Promise<never>((_, reject) =>
    writer.addEventListener('error', reject, { signal: listening.signal }),
  );
  const send = (piece: WriterPiece) =>
    new Promise<void>((resolve, reject) => {
      port.onmessage = ({ data: { error } }: MessageEvent<WriterAnswer>) =>
        error ? reject(Object.assign(new Error(error.message), error)) : resolve();
      port.postMessage(piece);
    });
  try {
    for await (const piece of piecesOf(content)) {
      await Promise.race([send(piece), failure]);
    }
    await Promise.race([send('end'), failure]);
  } catch (error) {
    port.postMessage('give up' satisfies WriterPiece);
    throw error;
  } finally {
    listening.abort();
  }

  return path;
}

function startWorker(): Worker {
  const started = new Worker(new URL('./file-writer.worker', import.meta.url), { type: 'module' });
  // As when the connection ended before it was loaded.
  started.addEventListener('error', () => (worker = undefined));

  return started;
}

async function* piecesOf(content: FileContent): AsyncGenerator<Uint8Array> {
  if (content instanceof ReadableStream) {
    const reader = content.getReader();
    try {
      for (let { value } = await reader.read(); value; { value } = await reader.read()) {
        yield value;
      }
    } finally {
      // What can't be written needs no connection any more.
      await reader.cancel();
    }
    return;
  }
  const whole = new Blob([content]);
  for (let start = 0; start < whole.size; start += PIECE) {
    yield new Uint8Array(await whole.slice(start, start + PIECE).arrayBuffer());
  }
}
