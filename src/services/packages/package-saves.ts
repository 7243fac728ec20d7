import { CoreDb } from '@/services/db/db';
import { CoreFeatures } from '@/services/features/features';
import { CoreText } from '@/services/text/text';
import { CoreLogger } from '@/services/util/logger';
import { CORE_PACKAGE_KEEPERS } from './package-keepers';
import { OWNERS } from './package-tables';

/** Whom the saves of a package belong to. */
export interface CorePackageOwner {
  kind: string;
  /** What the feature needs to know of it, such as the attempt. */
  target: unknown;
}

interface OwnerRow {
  /** A random text, so that other packages can't name it. */
  key: string;
  kind: string;
  target: string;
  /** The time of the newest save that is stored. */
  savedUntil: number;
}

/** A save as it comes from the packages' host. */
export interface SavedEntry {
  key: string;
  value: string;
}

/** The key under which the pages of a package save for an owner, and until when that is stored. */
export async function openOwner(
  siteId: string,
  { kind, target }: CorePackageOwner,
): Promise<Pick<OwnerRow, 'key' | 'savedUntil'>> {
  const database = CoreDb.site(siteId);
  const owner = { kind, target: JSON.stringify(target) };
  await database.execute(
    `insert into ${OWNERS} (key, kind, target, savedUntil) values (?, ?, ?, 0) on conflict do nothing`,
    [crypto.randomUUID(), owner.kind, owner.target],
  );

  return (await database.getRecord<OwnerRow>(OWNERS, owner))!;
}

/** Takes over what the pages of an account's packages save, in its order. */
export class PackageSaves {
  private readonly logger = CoreLogger.getInstance('PackageSaves');
  private readonly waiting: SavedEntry[] = [];
  private running?: Promise<void>;

  /** Without an account, nothing is taken over. `onStored` gets the key of what the host needn't keep any more. */
  constructor(
    private readonly siteId: string,
    private readonly onStored: (key: string) => void,
  ) {}

  /** Resolves when nothing waits any more, or when the device can't store it. The host then hands it over again. */
  async add(entries: SavedEntry[]): Promise<void> {
    this.waiting.push(...entries);
    this.running ??= this.storeAll().finally(() => (this.running = undefined));
    await this.running;
  }

  private async storeAll(): Promise<void> {
    try {
      while (this.waiting.length) {
        await this.store(this.waiting[0]);
        this.onStored(this.waiting.shift()!.key);
      }
    } catch (error) {
      this.logger.error('What a package has saved can not be stored', error);
    }
  }

  private async store({ key, value }: SavedEntry): Promise<void> {
    const [, ownerKey, time] = /([\w-]+)\/(\d+)$/.exec(key) ?? [];
    if (!this.siteId || !ownerKey) {
      return;
    }
    const database = CoreDb.site(this.siteId);
    const owner = await database.getRecord<OwnerRow>(OWNERS, { key: ownerKey });
    // After a crash, browsers may bring back what was handed over before.
    if (!owner || Number(time) <= owner.savedUntil) {
      return;
    }
    await CoreFeatures.load();
    const keepers = CoreFeatures.collect(CORE_PACKAGE_KEEPERS);
    const keep = await keepers.find(({ kind }) => kind === owner.kind)?.load();
    await keep?.({
      siteId: this.siteId,
      target: JSON.parse(owner.target) as never,
      value: CoreText.parseJSON(value, undefined),
      time: Number(time),
    });
    await database.updateRecords(OWNERS, { savedUntil: Number(time) }, { key: owner.key });
  }
}
