import { CoreNetwork } from '@/platform/network';
import { CoreActivitySync } from '@/services/course/activity-sync';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import {
  getUnsentAttempt,
  mergeTracks,
  SCORM_ATTEMPT,
  type ScormAttemptPlace,
  type UnsentTrack,
} from './attempt-work';
import { AddonModScorm } from './scorm-service';

/** Sends what people do in packages. Parts save all the time, so an attempt travels as one, with its newest values. */
class AddonModScormSyncProvider extends CoreActivitySync {
  private readonly saves = new CoreTaskQueue();
  /** The keys of the attempts that are on their way. */
  private readonly sending = new Set<string>();

  constructor() {
    super(AddonModScorm, [SCORM_ATTEMPT]);
  }

  /** Stores values of an attempt, then sends it. Fails when the device can't store them. */
  async saveTracks(siteId: string, place: ScormAttemptPlace, tracks: UnsentTrack[]): Promise<void> {
    const { scormId: instance, key: id } = place;
    await this.saves.run(async () => {
      const former = (await getUnsentAttempt(siteId, id))?.data.tracks ?? [];
      const data = { ...place, tracks: mergeTracks(former, tracks) };
      // No form keeps what the site refuses.
      await this.send(SCORM_ATTEMPT, { instance, siteId, id, data, canSend: false });
    });
    void CoreUtils.ignoreErrors(this.sendAttempt(siteId, place));
  }

  /** Somebody has left the player. What they did may have completed the activity. */
  async finish(scormId: number, siteId: string): Promise<void> {
    await CoreUtils.ignoreErrors(this.syncActivity(scormId, siteId));
    await CoreUtils.ignoreErrors(this.invalidate(String(scormId), siteId));
    this.announce(scormId, siteId);
  }

  /** Also while somebody plays it: what is stored meanwhile follows, all at once. */
  private async sendAttempt(siteId: string, { key, scormId }: ScormAttemptPlace): Promise<void> {
    if (this.sending.has(key) || !CoreNetwork.isOnline()) {
      return;
    }
    this.sending.add(key);
    try {
      let entry = await getUnsentAttempt(siteId, key);
      while (entry) {
        await CoreOfflineSend.sendStored(SCORM_ATTEMPT, siteId, entry);
        entry = await getUnsentAttempt(siteId, key);
      }
    } finally {
      this.sending.delete(key);
      // Whoever plays it also has to know when the site refuses it.
      this.announce(scormId, siteId);
    }
  }
}

export const AddonModScormSync = new AddonModScormSyncProvider();
