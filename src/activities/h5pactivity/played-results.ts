import { Translate } from '@/services/lang/translate';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineWork } from '@/services/sync/offline-work';
import { SiteClock } from '@/services/time/site-clock';
import type { AddonModH5PActivityStatement } from './h5pactivity.contract';
import { AddonModH5PActivity } from './h5pactivity-service';

/** The activity whose content is played. */
export interface PlayedActivity {
  cmId: number;
  id: number;
  courseId: number;
  /** Whether the site remembers where people stop. */
  savesState: boolean;
}

/** What somebody has done in an activity and the site doesn't have yet, in its order. */
export interface PlayedResults extends PlayedActivity {
  statements: (AddonModH5PActivityStatement & { time: number })[];
  /** Where they are now; without a value when they are through. */
  state?: { attemptkey: string; value: string | null; time: number };
}

/** All that waits of an activity, under its own id. The site counts each statement once, however often it comes. */
export const H5P_RESULTS: CoreOfflineWork<PlayedResults> = {
  name: 'mod_h5pactivity_results',
  getTitle: () => Translate.instant('addon.mod_h5pactivity.yourresults'),
  async send({ site, data: { id, cmId, courseId, statements, state }, write }) {
    const clock = await SiteClock.of(site.id);
    const answer = await write('mod_h5pactivity_save_results', async (former) => ({
      h5pactivityid: id,
      statements: statements.map(({ time, ...entry }) => ({ ...entry, age: clock.ageOf(time) })),
      state: state && {
        attemptkey: state.attemptkey,
        value: state.value,
        age: clock.ageOf(state.time, former),
      },
    }));
    // Before it leaves this device, that has to have it from the site.
    const readingStrategy = CoreSitesReadingStrategy.SERVER_ONLY;
    await AddonModH5PActivity.getH5PActivity(courseId, cmId, { siteId: site.id, readingStrategy });

    return answer;
  },
};

export const getUnsentResults = (siteId: string, id: number) =>
  CoreOfflineSend.getEntry(H5P_RESULTS, siteId, String(id));
