/**
 * Whether a release is good: the list names the first good release of each branch, and at its end the one from which
 * on all are. Extra texts, as in "4.0.8+ (Build: 2023)", don't matter.
 */
export function isReleaseFrom(release: string, versions: string[]): boolean {
  const parts = partsOf(release);
  const ofBranch = versions.find(
    (version) => compare(partsOf(version).slice(0, 2), parts.slice(0, 2)) === 0,
  );

  return !!parts.length && compare(parts, partsOf(ofBranch ?? versions.at(-1)!)) >= 0;
}

/** Negative when the first version is older than the second, 0 when they are the same. */
export function compareVersions(first: string, second: string): number {
  return compare(partsOf(first), partsOf(second));
}

function partsOf(version: string): number[] {
  return (/^\s*\d+(\.\d+)*/.exec(version)?.[0] ?? '').split('.').filter(Boolean).map(Number);
}

function compare(first: number[], second: number[]): number {
  const length = Math.max(first.length, second.length);
  for (let index = 0; index < length; index++) {
    const difference = (first[index] ?? 0) - (second[index] ?? 0);
    if (difference) {
      return difference;
    }
  }

  return 0;
}
