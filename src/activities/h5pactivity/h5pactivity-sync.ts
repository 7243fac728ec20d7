import { merge, type Subscription, take, timer } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { UiZone } from '@/platform/ui-zone';
import { CoreActivitySync } from '@/services/course/activity-sync';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import { CoreTaskQueue } from '@/services/util/task-queue';
import { CoreUtils } from '@/services/util/utils';
import { AddonModH5PActivity } from './h5pactivity-service';
import {
  getUnsentResults,
  H5P_RESULTS,
  type PlayedActivity,
  type PlayedResults,
} from './played-results';

/** Contents tell each tap. What is no result may wait for the next ones, in milliseconds. */
const CALM = 2000;

/** Sends what people achieve in contents, and where they have stopped. */
class AddonModH5PActivitySyncProvider extends CoreActivitySync {
  private readonly saves = new CoreTaskQueue();
  private readonly waiting = new Map<string, Subscription>();

  constructor() {
    super(AddonModH5PActivity, [H5P_RESULTS]);
  }

  /** Stores something that was done, then sends it. Fails when the device can't store it. */
  async saveResults(
    siteId: string,
    activity: PlayedActivity,
    { statements, state }: Pick<PlayedResults, 'statements' | 'state'>,
  ): Promise<void> {
    const id = String(activity.id);
    await this.saves.run(async () => {
      const former = (await getUnsentResults(siteId, activity.id))?.data;
      const data = {
        ...activity,
        statements: [...(former?.statements ?? []), ...statements],
        // Another tab may have been faster with a newer one.
        state: state && state.time >= (former?.state?.time ?? 0) ? state : former?.state,
      };
      // Nothing on the screen moves while somebody plays.
      await CoreOfflineSend.run(H5P_RESULTS, { siteId, id, group: id, data, canSend: false });
    });

    const key = `${siteId} ${id}`;
    this.waiting.get(key)?.unsubscribe();
    const send = () => void CoreUtils.ignoreErrors(this.sendResults(siteId, activity.id));
    // A phone that is put away stops its timers, and its person may go on at another device.
    const delay = statements.length || document.hidden ? 0 : CALM;
    const moment = merge(timer(delay), CorePlatform.pause).pipe(take(1));
    UiZone.runOutside(() => this.waiting.set(key, moment.subscribe(send)));
  }

  /** Somebody is through, or has left the content. What they did may have completed the activity. */
  async finish(id: number, siteId: string): Promise<void> {
    await CoreUtils.ignoreErrors(this.syncActivity(id, siteId));
    await CoreUtils.ignoreErrors(this.invalidate(String(id), siteId));
    this.announce(id, siteId);
  }

  private async sendResults(siteId: string, id: number): Promise<void> {
    const entry = CoreNetwork.isOnline() && (await getUnsentResults(siteId, id));
    if (entry) {
      await CoreOfflineSend.sendStored(H5P_RESULTS, siteId, entry).catch((error) => {
        if (CoreUtils.isWebServiceError(error)) {
          this.announce(id, siteId);
        } else {
          CoreCronDelegate.syncSoon();
        }
      });
    }
  }
}

export const AddonModH5PActivitySync = new AddonModH5PActivitySyncProvider();
