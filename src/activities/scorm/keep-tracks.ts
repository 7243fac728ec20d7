import type { CorePackageSave } from '@/services/packages/package-keepers';
import type { ScormAttemptPlace, UnsentTrack } from './attempt-work';
import { AddonModScormSync } from './scorm-sync';

/** Remarks are joined, so they may get longer than any text that a part writes. */
const LONGEST_VALUE = 1_000_000;
const ELEMENT = /^cmi\.[\w.]{1,255}$/;

/** Takes over what the parts of a package save. Only what looks like values of parts gets any further. */
export async function keepTracks(save: CorePackageSave<ScormAttemptPlace>): Promise<void> {
  const tracks = readTracks(save.value, save.time);
  if (tracks.length) {
    await AddonModScormSync.saveTracks(save.siteId, save.target, tracks);
  }
}

function readTracks(value: unknown, time: number): UnsentTrack[] {
  const { scoId, tracks } = (value ?? {}) as { scoId?: unknown; tracks?: unknown };
  if (typeof scoId !== 'number' || !Array.isArray(tracks)) {
    return [];
  }

  return tracks.flatMap((track: Partial<Record<keyof UnsentTrack, unknown>> | null) => {
    const { element, value: content } = track ?? {};
    const isTrack =
      typeof element === 'string' &&
      ELEMENT.test(element) &&
      ['string', 'number'].includes(typeof content) &&
      String(content).length <= LONGEST_VALUE;

    return isTrack ? [{ scoid: scoId, element, value: content as string | number, time }] : [];
  });
}
