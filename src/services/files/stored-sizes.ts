/** What downloaded files belong to, such as an activity. */
export interface FileOwner {
  component: string;
  componentId: string | number;
}

/** In bytes. */
export interface StoredSize {
  /** Of all files, each counted once. */
  size: number;
  /** Of those that belong to nothing else: so much becomes free when they are given up. */
  freed: number;
}

/** What some owners have in common: their names as `nameOwner` gives them, on a line each. */
export interface OwnedSize {
  owners: string;
  size: number;
}

/** Files that belong to the same owners. */
interface Share {
  owners: string[];
  size: number;
}

/** What the files of an account take on this device, for any of their owners together. */
export class StoredSizes {
  private readonly byOwner = new Map<string, Share[]>();

  constructor(private readonly shares: OwnedSize[]) {
    for (const { owners, size } of shares) {
      const share = { owners: owners.split('\n'), size };
      for (const owner of share.owners) {
        this.byOwner.set(owner, [...(this.byOwner.get(owner) ?? []), share]);
      }
    }
  }

  /** The same with what else their owners keep. */
  with(shares: OwnedSize[]): StoredSizes {
    return new StoredSizes([...this.shares, ...shares]);
  }

  of(owners: FileOwner[]): StoredSize {
    const names = new Set(owners.map(nameOwner));
    const shares = new Set([...names].flatMap((name) => this.byOwner.get(name) ?? []));
    const sum = { size: 0, freed: 0 };
    for (const { owners, size } of shares) {
      sum.size += size;
      sum.freed += owners.every((owner) => names.has(owner)) ? size : 0;
    }

    return sum;
  }
}

const nameOwner = ({ component, componentId }: FileOwner) => `${component} ${componentId}`;
