import { CoreError } from '@/services/errors/errors';
import type { UnpackedFiles } from '@/services/files/unpacked-file';
import { Translate } from '@/services/lang/translate';
import { type CorePackageOwner, openOwner, PackageSaves, type SavedEntry } from './package-saves';

/** How long the host may take until it says its first word, is ready after that, and has ended a package. In milliseconds. */
const LONGEST_SILENCE = 20_000;
const LONGEST_START = 60_000;
const LONGEST_END = 3000;

/** Web pages that belong together and need scripts and storage. */
export interface CorePackage {
  /** Its files, by their paths. Nothing is copied: they are read when a page asks for them. */
  files: Map<string, Blob>;
  /** Those of a zip, as `CoreFilepool.openUnpacked` gives them. */
  unpacked?: UnpackedFiles;
  /** The address of the first page, below the package's folder: "part%201.html?no=2". */
  start: string;
  /** What a first page of ours finds as `parent.packageHost.data`. */
  data?: unknown;
  /** Whom it belongs to what the pages save. */
  owner?: CorePackageOwner;
  /** It takes the place of one that isn't up to date any more: what the pages of that one save as they go is dropped. */
  isNewer?: boolean;
}

type HostMessage =
  /** The page is there. On slow phones and lines, the rest takes its time. */
  | { starting: true }
  | { ready: true; saved: SavedEntry[]; findsUnpacked?: boolean }
  | { refused: true }
  | { saved: SavedEntry[] }
  | { message: unknown }
  | { closed: true }
  | { cleared: true };

/** The browser keeps no data for pages inside others, as in some private windows. */
export class PackagesBlocked extends CoreError {}

/** The page that shows packages, in a frame: what it and the app tell each other. `package-host/README.md` tells more. */
export class PackageHost {
  /** Gets what the pages of the package tell. They are written by strangers: it may be anything. */
  onMessage: (message: unknown) => void = () => {};

  /**
   * Resolves when packages can be shown. What was saved before is stored by then. Fails when the browser gives frames no
   * storage, and when the host isn't there.
   */
  readonly ready: Promise<void>;

  private readonly isHeard = Promise.withResolvers<void>();
  private readonly isReady = Promise.withResolvers<void>();
  private readonly isClosed = Promise.withResolvers<void>();
  private readonly isCleared = Promise.withResolvers<void>();
  private readonly origin: string;
  private readonly saves: PackageSaves;
  /** Without a connection, the app may be newer than the host, which then knows only single files. */
  private findsUnpacked = false;

  /** Without an account, what was saved there is dropped. */
  constructor(
    private readonly siteId: string,
    address: string,
    private readonly getFrame: () => HTMLIFrameElement | null | undefined,
  ) {
    this.origin = new URL(address).origin;
    this.saves = new PackageSaves(siteId, (stored) => this.post({ stored }));
    this.ready = orFail(this.isHeard.promise, LONGEST_SILENCE).then(() =>
      orFail(this.isReady.promise, LONGEST_START),
    );
    this.ready.catch(() => undefined);
    // A refusal may come when nobody waits any more.
    this.isReady.promise.catch(() => undefined);
    window.addEventListener('message', this.receive);
  }

  /** Shows a package, in place of a former one. */
  async show({ owner, ...shown }: CorePackage): Promise<void> {
    await this.ready;
    const { key, savedUntil = 0 } = owner ? await openOwner(this.siteId, owner) : {};
    this.post({ ...(this.findsUnpacked ? shown : inParts(shown)), owner: key, savedUntil });
  }

  /** Tells something to the first page of the package. */
  tell(message: unknown): void {
    this.post({ message });
  }

  /** Ends the package. Resolves when all that its pages save at their end is stored; what isn't by then comes later. */
  async close(): Promise<void> {
    this.post({ close: true });
    await orFail(this.isClosed.promise, LONGEST_END).catch(() => undefined);
  }

  /** Deletes all that packages have stored there. */
  async clear(): Promise<void> {
    await this.ready;
    this.post({ clear: true });
    await orFail(this.isCleared.promise, LONGEST_START);
  }

  /** Call it when the frame goes. */
  end(): void {
    window.removeEventListener('message', this.receive);
  }

  private readonly receive = ({ source, origin, data }: MessageEvent<HostMessage>): void => {
    const frame = this.getFrame()?.contentWindow;
    const isOwn = !!frame && source === frame && origin === this.origin;
    // Short words are for the frame around it.
    if (!isOwn || typeof data !== 'object' || !data) {
      return;
    }
    this.isHeard.resolve();
    if ('saved' in data) {
      const stored = this.saves.add(data.saved);
      if ('ready' in data) {
        this.findsUnpacked = !!data.findsUnpacked;
        void stored.then(() => this.isReady.resolve());
      }
    } else if ('refused' in data) {
      this.isReady.reject(new PackagesBlocked(Translate.instant('core.packagesblocked')));
    } else if ('message' in data) {
      // What was saved before is stored by then.
      void this.saves.add([]).then(() => this.onMessage(data.message));
    } else if ('closed' in data) {
      void this.saves.add([]).then(() => this.isClosed.resolve());
    } else if ('cleared' in data) {
      this.isCleared.resolve();
    }
  };

  private post(message: object): void {
    this.getFrame()?.contentWindow?.postMessage(message, this.origin);
  }
}

/** The same package with all its files in `files`. */
function inParts({ unpacked, files, ...others }: CorePackage): CorePackage {
  const parts = Array.from(
    unpacked?.places ?? [],
    ([path, place]) => [path, unpacked!.content.slice(...place)] as const,
  );

  return { ...others, files: new Map([...parts, ...files]) };
}

/** Opens the host where nobody sees it. */
export async function visitHost(
  siteId: string,
  address: string,
  task?: (host: PackageHost) => Promise<void>,
): Promise<void> {
  const frame = document.createElement('iframe');
  frame.hidden = true;
  frame.src = address;
  const host = new PackageHost(siteId, address, () => frame);
  document.body.append(frame);
  try {
    await host.ready;
    await task?.(host);
  } finally {
    host.end();
    frame.remove();
  }
}

async function orFail<Result>(promise: Promise<Result>, time: number): Promise<Result> {
  let timer: ReturnType<typeof setTimeout>;
  const timeout = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new CoreError('The host of packages does not answer')), time);
  });

  return Promise.race([promise, timeout]).finally(() => clearTimeout(timer));
}
