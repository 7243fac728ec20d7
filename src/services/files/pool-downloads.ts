import { UiZone } from '@/platform/ui-zone';
import { CoreCanceledError } from '@/services/errors/errors';
import { type CoreEventObserver } from '@/services/events/events';
import type { CoreSite } from '@/services/sites/site';
import { CoreUrl } from '@/services/text/url';
import { download, type DownloadedContent, FileHasChanged, FileIsTooLarge } from './download';
import { CoreFile } from './file';
import { toFileName } from './file-paths';
import type { CoreFileProgress } from './filepool';
import { CoreMimetypeUtils } from './mimetype-utils';
import { Slots } from './slots';

/** Browsers open about six connections to a site: some stay free for what people do meanwhile. */
const MOST_CONNECTIONS = 4;
/** For a file that changes while it comes in. */
const MOST_TRIES = 3;
/** Up to this size, files have places of their own: behind larger ones, they would wait long for their turn. */
const TINY_FILE = 64 * 1024;
/** Over HTTP/2, browsers set no limit, and a folder would keep a whole site busy. With fewer, the line would often lie idle. */
const MOST_TINY_FILES = 16;

/** A file of a site that is to be on this device. */
export interface FileSource {
  id: string;
  url: string;
  timemodified: number;
  /** In bytes, as the site lists it; 0 when unknown. */
  size: number;
  /** For files that are stored together: their folder, and their place in it. */
  folder?: string;
  relativePath?: string;
  /** Gives up when the file is larger. */
  maxSize?: number;
  /** Whether it is a zip whose files are wanted. */
  isUnpacked?: boolean;
}

/** What has come. */
interface Download {
  path: string;
  size: number;
  /** Of a small file, which isn't written yet. */
  content?: Blob;
  /** Whether no other one is coming in. */
  isLast: boolean;
}

interface Run {
  promise: Promise<void>;
  abort: AbortController;
  progress: CoreFileProgress;
}

/** The downloads under way, of all accounts. */
export class PoolDownloads {
  private readonly runs = new Map<string, Run>();
  private readonly watchers = new Map<string, Set<(progress: CoreFileProgress) => void>>();
  private loading = 0;
  private readonly connections = new Slots(MOST_CONNECTIONS);
  private readonly tinyFiles = new Slots(MOST_TINY_FILES);

  isRunning(siteId: string, fileId: string): boolean {
    return this.runs.has(keyOf(siteId, fileId));
  }

  /** Downloads a file and has it stored, or joins the download of it that is under way. */
  run(site: CoreSite, source: FileSource, store: (file: Download) => Promise<void>): Promise<void> {
    const key = keyOf(site.id, source.id);
    const running = this.runs.get(key);
    if (running) {
      return running.promise.catch((error) => {
        // What is only shown gives up sooner than what somebody wants to have.
        const isWanted = error instanceof FileIsTooLarge && source.maxSize === undefined;

        return isWanted ? this.run(site, source, store) : Promise.reject(error);
      });
    }

    const abort = new AbortController();
    const progress = { loaded: 0, total: 0 };
    const onProgress = (loaded: number, total: number) => {
      Object.assign(progress, { loaded, total });
      const watchers = this.watchers.get(key);
      if (watchers) {
        UiZone.run(() => watchers.forEach((callback) => callback(progress)));
      }
    };
    this.loading++;
    const promise = UiZone.runOutside(() => this.load(site, source, abort.signal, onProgress))
      .finally(() => this.loading--)
      .then((file) => {
        abort.signal.throwIfAborted();
        return store({ ...file, isLast: !this.loading });
      })
      .finally(() => this.runs.delete(key));
    this.runs.set(key, { promise, abort, progress });

    return promise;
  }

  watch(
    siteId: string,
    fileId: string,
    callback: (progress: CoreFileProgress) => void,
  ): CoreEventObserver {
    const key = keyOf(siteId, fileId);
    const watchers = this.watchers.get(key) ?? new Set();
    this.watchers.set(key, watchers.add(callback));
    const run = this.runs.get(key);
    if (run) {
      callback(run.progress);
    }

    return {
      off: () => {
        watchers.delete(callback);
        if (!watchers.size) {
          this.watchers.delete(key);
        }
      },
    };
  }

  /** Gives up all downloads of an account. Resolves when none of them writes any more. */
  async stop(siteId: string): Promise<void> {
    const runs = [...this.runs].filter(([key]) => key.startsWith(keyOf(siteId, '')));
    runs.forEach(([, { abort }]) => abort.abort(new CoreCanceledError()));
    await Promise.allSettled(runs.map(([, { promise }]) => promise));
  }

  private async load(
    site: CoreSite,
    source: FileSource,
    signal: AbortSignal,
    onProgress: (loaded: number, total: number) => void,
  ): Promise<Omit<Download, 'isLast'>> {
    for (let tries = 1; ; tries++) {
      try {
        return await this.loadOnce(site, source, signal, onProgress);
      } catch (error) {
        if (!(error instanceof FileHasChanged) || tries === MOST_TRIES) {
          throw error;
        }
      }
    }
  }

  private async loadOnce(
    site: CoreSite,
    source: FileSource,
    signal: AbortSignal,
    onProgress: (loaded: number, total: number) => void,
  ): Promise<Omit<Download, 'isLast'>> {
    const slots = source.size && source.size <= TINY_FILE ? this.tinyFiles : this.connections;
    await slots.take();
    let isConnected = true;
    const disconnect = () => {
      if (isConnected) {
        isConnected = false;
        slots.release();
      }
    };
    try {
      signal.throwIfAborted();
      const url = await site.checkAndFixPluginfileURL(source.url);
      const { maxSize, size: listedSize } = source;
      const options = { site, signal, maxSize, size: listedSize, onProgress };
      const file = await download(url, options);
      const path = pathOf(site.id, source, file);
      if (source.isUnpacked) {
        const size = await storeUnpacked(path, file.content);
        return { path, size };
      }
      const content = file.content instanceof Blob ? file.content : undefined;
      if (content) {
        // The next one may come in while this one is written.
        disconnect();
        if (!source.folder) {
          return { path, size: content.size, content };
        }
      }
      const entry = await CoreFile.writeFile(path, file.content);
      const size = content?.size ?? (await CoreFile.getMetadata(entry)).size;

      return { path, size };
    } finally {
      disconnect();
    }
  }
}

/** Browsers know where the files of a zip lie once it has come wholly. Answers the size of what is stored. */
async function storeUnpacked(path: string, content: DownloadedContent['content']): Promise<number> {
  const { unpack } = await import('./unpacked-file');
  const zip = `${path}.part`;
  try {
    await CoreFile.writeFile(zip, content);
    const packed = await CoreFile.readFile({ name: '', fullPath: zip });
    const file = await CoreFile.writeFile(path, await unpack(packed));

    return (await CoreFile.getMetadata(file)).size;
  } finally {
    await CoreFile.removeFile(zip);
  }
}

const keyOf = (siteId: string, fileId: string) => `${siteId} ${fileId}`;

/**
 * Where a file is stored: under its id and its own name, with an extension, from which its type is known again. A folder
 * for each would take longer. The service worker leaves the id out when somebody saves the file.
 */
function pathOf(siteId: string, source: FileSource, { mimetype }: DownloadedContent): string {
  if (source.folder && source.relativePath) {
    const names = source.relativePath.split('/').filter(Boolean).map(toFileName);
    return `${source.folder}/${names.join('/')}`;
  }
  const name = CoreUrl.decodeURIComponent(CoreUrl.getLastFileWithoutParams(source.url));
  const extension = CoreMimetypeUtils.getMimeType(CoreMimetypeUtils.getFileExtension(name))
    ? undefined
    : CoreMimetypeUtils.getExtension(mimetype);

  const fullName = toFileName(extension ? `${name}.${extension}` : name);

  return `sites/${siteId}/pool/${source.id}-${fullName}`;
}
