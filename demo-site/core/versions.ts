import type { SiteChangeBase } from '../../src/services/sync/change-base.contract.ts';
import { refuse } from './refusal.ts';

/** Something that several people, or one on several devices, may change. */
interface Versioned {
  modified: number;
  /** The edit that has made this version. */
  editid?: string;
}

/** Refuses changes to something that somebody else, or the same person elsewhere, has changed since. */
export function requireNewest(
  there: Versioned | undefined,
  { timemodified, editid }: Partial<SiteChangeBase>,
  code = 'changedmeanwhile',
): void {
  const isNewer = timemodified !== undefined && (there?.modified ?? 0) > timemodified;
  if (isNewer && there?.editid !== editid) {
    refuse(code, {
      en: 'There is a newer version on the site.',
      id: 'Di situs ada versi yang lebih baru.',
    });
  }
}

/** What a change makes of an item, beside its content. */
export const newVersion = (
  now: number,
  former: Versioned | undefined,
  { editid }: Partial<SiteChangeBase>,
): Versioned => ({ modified: versionTime(now, former), editid });

/** When a new version is made: later than the one before, also within one second. */
export const versionTime = (now: number, former?: Pick<Versioned, 'modified'>) =>
  Math.max(now, (former?.modified ?? 0) + 1);
