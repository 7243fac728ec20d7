import { CoreNetwork } from '@/platform/network';
import { CoreEvents } from '@/services/events/events';
import { CoreUtils } from '@/services/util/utils';
import { CoreWait } from '@/services/util/wait';
import type { CoreUserProfileRecord } from './user.contract';

declare global {
  interface CoreEventsData {
    user_profiles_renewed: { userIds: number[]; siteId: string };
    user_profile_picture_updated: { userId: number; picture?: string; siteId: string };
  }
}

/** Some people have another name or picture than what screens got of them. */
export const PROFILES_RENEWED = 'user_profiles_renewed';
export const USER_PROFILE_PICTURE_UPDATED = 'user_profile_picture_updated';

/** In so many milliseconds a screen has asked for all the people that it shows, and got what it waits for. */
const GATHER_MS = 500;

interface Renewal {
  siteId: string;
  shown: CoreUserProfileRecord;
  /** Answers the profile as it is stored, or as the site has it when that has expired. */
  read(): Promise<CoreUserProfileRecord>;
}

/** Profiles that were shown as they are stored, however old. Those that have expired are renewed together a moment later. */
export class ProfileRenewals {
  private readonly due = new Map<string, Renewal>();
  private gathering?: Promise<void>;

  add(renewal: Renewal): void {
    this.due.set(`${renewal.siteId} ${renewal.shown.id}`, renewal);
    this.gathering ??= CoreWait.wait(GATHER_MS).then(() => this.renew());
  }

  private async renew(): Promise<void> {
    const renewals = [...this.due.values()];
    this.due.clear();
    this.gathering = undefined;
    if (!CoreNetwork.isOnline()) {
      return;
    }

    const changed = new Map<string, number[]>();
    await Promise.all(
      renewals.map(async ({ siteId, shown, read }) => {
        const now = await CoreUtils.ignoreErrors(read());
        const hasPicture = now && now.profileimageurl !== shown.profileimageurl;
        if (hasPicture) {
          const picture = { userId: now.id, picture: now.profileimageurl };
          CoreEvents.trigger(USER_PROFILE_PICTURE_UPDATED, picture, siteId);
        }
        if (hasPicture || (now && now.fullname !== shown.fullname)) {
          changed.set(siteId, [...(changed.get(siteId) ?? []), now.id]);
        }
      }),
    );
    for (const [siteId, userIds] of changed) {
      CoreEvents.trigger(PROFILES_RENEWED, { userIds }, siteId);
    }
  }
}
