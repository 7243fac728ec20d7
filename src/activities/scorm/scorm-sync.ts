import { CoreNetwork } from '@/platform/network';
import { CoreActivitySync } from '@/services/course/activity-sync';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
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
    void this.sendAttempt(siteId, place).catch((error) => {
      if (!CoreUtils.isWebServiceError(error)) {
        CoreCronDelegate.syncSoon();
      }
    });
  }

  /** The player keeps the synchronisation away, but not what waits since a call has got no answer. */
  override async execute(siteId: string, force = false): Promise<void> {
    await super.execute(siteId, force);
    for (const { data, problem } of await CoreOfflineSend.getEntries(SCORM_ATTEMPT, siteId)) {
      if (problem === null) {
        await this.sendAttempt(siteId, data);
      }
    }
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
        const { version } = entry;
        const sending = CoreOfflineSend.sendStored(SCORM_ATTEMPT, siteId, entry);
        const failure = await sending.then(
          () => undefined,
          (error) => error,
        );
        entry = await getUnsentAttempt(siteId, key);
        if (failure && entry?.version === version) {
          throw failure;
        }
      }
    } finally {
      this.sending.delete(key);
      // Whoever plays it also has to know when the site refuses it.
      this.announce(scormId, siteId);
    }
  }
}

export const AddonModScormSync = new AddonModScormSyncProvider();
