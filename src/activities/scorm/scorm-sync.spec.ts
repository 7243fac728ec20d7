import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreSync } from '@/services/sync/sync';
import { TestAccounts } from '@/testing/accounts';
import { getUnsentAttempt, type ScormAttemptPlace } from './attempt-work';
import { ADDON_MOD_SCORM_COMPONENT, AddonModScorm } from './scorm-service';
import { AddonModScormSync } from './scorm-sync';

describe('What somebody does in an open package', () => {
  const place: ScormAttemptPlace = { cmId: 7, scormId: 1, key: 'a', num: 1, begun: 1 };
  let accounts: TestAccounts;
  let siteId: string;
  let time = 0;
  /** What the site has got, value by value. */
  let scores: string[];
  const reach = (score: string) =>
    AddonModScormSync.saveTracks(siteId, place, [
      { scoid: 1, element: 'cmi.core.score.raw', value: score, time: ++time },
    ]);
  const waits = async () => !!(await getUnsentAttempt(siteId, 'a'));

  beforeEach(async () => {
    accounts = new TestAccounts();
    siteId = await accounts.signIn('https://school.example');
    scores = [];
    accounts.sites.answers.mod_scorm_save_tracks = ({ tracks }) => {
      scores.push(...tracks.map(({ value }) => value));
      return { num: 1 };
    };
    vi.spyOn(AddonModScorm, 'getScorm').mockResolvedValue(undefined as never);
    vi.spyOn(AddonModScorm, 'getScormUserData').mockResolvedValue([]);
    CoreSync.blockOperation(ADDON_MOD_SCORM_COMPONENT, 1, 'player', siteId);
  });

  it('is sent again by itself after a call without an answer', async () => {
    const syncSoon = vi.spyOn(CoreCronDelegate, 'syncSoon');
    accounts.sites.isOffline = true;
    await reach('20');
    await vi.waitFor(() => expect(syncSoon).toHaveBeenCalled());
    accounts.sites.isOffline = false;
    await AddonModScormSync.execute(siteId);
    expect(scores).toEqual(['20']);
    expect(await waits()).toBe(false);
  });

  it('is sent although something newer comes in just then', async () => {
    const send = CoreOfflineSend.sendStored.bind(CoreOfflineSend);
    vi.spyOn(CoreOfflineSend, 'sendStored').mockImplementationOnce(async (...sent) => {
      await reach('40');
      return send(...sent);
    });
    await reach('20');
    await vi.waitFor(async () => expect(await waits()).toBe(false));
    expect(scores).toEqual(['40']);
  });
});
