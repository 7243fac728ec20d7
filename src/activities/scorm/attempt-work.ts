import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { SiteClock } from '@/services/time/site-clock';
import type { ScormTrack } from './run-time/data-model';
import type { AddonModScormSiteUserData } from './scorm.contract';
import { AddonModScorm } from './scorm-service';

/** A value of a part that the site doesn't have yet. */
export interface UnsentTrack extends ScormTrack {
  scoid: number;
  /** When it was set, in milliseconds. */
  time: number;
}

/** An attempt as those who play it know it. */
export interface ScormAttemptPlace {
  cmId: number;
  scormId: number;
  key: string;
  num: number;
  /** In seconds. */
  begun: number;
}

/** What somebody has done in an attempt and the site doesn't have yet. It lies over what the site has. */
export interface UnsentAttempt extends ScormAttemptPlace {
  tracks: UnsentTrack[];
}

/** All that waits of an attempt, under its key. */
export const SCORM_ATTEMPT: CoreOfflineWork<UnsentAttempt, { num: number }> = {
  name: 'mod_scorm_attempt',
  getTitle: ({ num }) => Translate.instant('addon.mod_scorm.attemptnumber', { $a: num }),
  async send({ site, data: { cmId, scormId, key, tracks }, write }) {
    const clock = await SiteClock.of(site.id);
    const answer = await write('mod_scorm_save_tracks', async (former) => ({
      scormid: scormId,
      attemptkey: key,
      tracks: tracks.map(({ scoid, element, value, time }) => ({
        scoid,
        element,
        value: String(value),
        age: 1000 * clock.ageOf(time, former),
      })),
    }));
    const waiting = await getUnsentAttempt(site.id, key);
    if (waiting && lastTimeOf(waiting.data.tracks) > lastTimeOf(tracks)) {
      // More has come since. These values stay with it until that is there.
      return answer;
    }
    // Before the values leave this device, it has to have them from the site.
    const options = { siteId: site.id, readingStrategy: CoreSitesReadingStrategy.SERVER_ONLY };
    await Promise.all([
      AddonModScorm.getScorm(cmId, options),
      AddonModScorm.getScormUserData(cmId, scormId, key, options),
    ]);

    return answer;
  },
};

export const getUnsentAttempt = (siteId: string, key: string) =>
  CoreOfflineSend.getEntry(SCORM_ATTEMPT, siteId, key);

/** Joins what waits with what came since. Another tab may have been faster with newer values. */
export function mergeTracks(former: UnsentTrack[], latter: UnsentTrack[]): UnsentTrack[] {
  const byName = new Map(former.map((track) => [nameOf(track), track]));
  for (const track of latter) {
    if ((byName.get(nameOf(track))?.time ?? 0) <= track.time) {
      byName.set(nameOf(track), track);
    }
  }

  return [...byName.values()];
}

/** What a part knows when it begins, once these values count. */
export function withTracks(
  data: AddonModScormSiteUserData[],
  tracks: UnsentTrack[],
): AddonModScormSiteUserData[] {
  return data.map((part) => {
    const own = tracks.filter(({ scoid }) => scoid === part.scoid);
    if (!own.length) {
      return part;
    }
    const values = Object.fromEntries(own.map(({ element, value }) => [element, String(value)]));
    const userdata = { ...part.userdata, ...values };

    return {
      ...part,
      userdata,
      defaultdata: { ...part.defaultdata, ...values, 'cmi.core.entry': entryOf(userdata) },
    };
  });
}

/** How a part is entered: for the first time, or where somebody has stopped. */
function entryOf(userdata: Record<string, string>): string {
  return userdata['cmi.core.exit'] === 'suspend'
    ? 'resume'
    : ['', 'not attempted', 'browsed'].includes(userdata['cmi.core.lesson_status'] ?? '')
      ? 'ab-initio'
      : '';
}

const lastTimeOf = (tracks: UnsentTrack[]) => Math.max(...tracks.map(({ time }) => time));

const nameOf = ({ scoid, element }: UnsentTrack) => `${scoid} ${element}`;
