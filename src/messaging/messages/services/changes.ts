import { Injectable } from '@angular/core';
import { filter, merge } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { UiZone } from '@/platform/ui-zone';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { AddonMessages } from './messages';

/** Up to so many milliseconds pass before a site that didn't answer is asked once more. */
const LONGEST_PAUSE = 60_000;

/**
 * Notices when something in the user's messages changes on the site, while somebody can see the app. Not every device gets
 * pushes, so the site is asked for one number again and again. All who follow it share the question.
 */
@Injectable({ providedIn: 'root' })
export class AddonMessagesChangesProvider {
  /** What each site has answered last. */
  private readonly versions = new Map<string, number>();
  private readonly followers = new Set<AddonMessagesFollower>();
  private asking?: Promise<number | undefined>;
  private timer?: ReturnType<typeof setTimeout>;
  /** How many questions in a row have failed. After each, the pause is twice as long: the site may have too much to do. */
  private failures = 0;

  constructor() {
    const pushes = CorePushNotificationsDelegate.on('receive').pipe(
      filter(({ notif }) => CoreUtils.isFalseOrZero(notif)),
    );
    merge(CorePlatform.resume, CoreNetwork.onChange(), pushes).subscribe(() => this.look());
    CoreEvents.on(CoreEvents.SESSION_RENEWED, () => this.look());
  }

  getVersion(siteId: string): number | undefined {
    return this.versions.get(siteId);
  }

  async add(follower: AddonMessagesFollower): Promise<void> {
    this.followers.add(follower);
    await this.look();
    this.restart();
  }

  remove(follower: AddonMessagesFollower): void {
    this.followers.delete(follower);
    this.restart();
  }

  /** Asks now. Resolves when all who follow the current site are up to date, or have failed to be. */
  async look(): Promise<void> {
    const site = CoreSites.getCurrentSite();
    const isSeen = document.visibilityState === 'visible';
    // Sites may shut out a whole building from which tokens come that have ended.
    if (!this.followers.size || !site || site.isLoggedOut() || !isSeen || !CoreNetwork.isOnline()) {
      return;
    }
    const siteId = site.id;
    this.asking ??= this.ask(siteId).finally(() => (this.asking = undefined));
    const version = await this.asking;
    if (version !== undefined) {
      const followers = [...this.followers].filter((follower) => follower.siteId === siteId);
      await Promise.all(followers.map((follower) => follower.catchUp(version)));
    }
  }

  private async ask(siteId: string): Promise<number | undefined> {
    const version = await CoreUtils.ignoreErrors(AddonMessages.getVersion(siteId));
    if (version !== undefined) {
      this.versions.set(siteId, version);
    }
    const failures = version === undefined ? this.failures + 1 : 0;
    if (failures !== this.failures) {
      this.failures = failures;
      this.restart();
    }

    return version;
  }

  /** One who takes long to catch up keeps nobody else from it. */
  private restart(): void {
    clearTimeout(this.timer);
    if (this.followers.size) {
      const interval = Math.min(...[...this.followers].map((follower) => follower.interval));
      const pause = Math.min(interval * 2 ** this.failures, LONGEST_PAUSE);
      const ask = () => {
        void this.look();
        this.restart();
      };
      this.timer = UiZone.runOutside(() => setTimeout(ask, pause));
    }
  }
}

export const AddonMessagesChanges = makeSingleton(AddonMessagesChangesProvider);

/**
 * Keeps something that shows messages up to date. A page keeps its follower while it lies below others, so whoever comes
 * back sees what came meanwhile.
 */
export class AddonMessagesFollower {
  /** The version of the site's messages that shows. */
  private shown?: number;
  private reading?: Promise<void>;

  constructor(
    readonly siteId: string,
    /** How often to look for changes, in milliseconds. */
    readonly interval: number,
    /** Shows what the site has now. When it fails, it is called again later. */
    private readonly read: () => Promise<unknown>,
  ) {}

  /** Resolves when all that came meanwhile shows. */
  start(): Promise<void> {
    return AddonMessagesChanges.add(this);
  }

  stop(): void {
    AddonMessagesChanges.remove(this);
  }

  /** Reads now, and fails as that does. */
  async refresh(): Promise<void> {
    // What comes while the site answers is read again.
    const version = AddonMessagesChanges.getVersion(this.siteId);
    const reading = UiZone.run(this.read).then(() => void (this.shown = version));
    this.reading = reading;
    try {
      await reading;
    } finally {
      this.reading = this.reading === reading ? undefined : this.reading;
    }
  }

  async catchUp(version: number): Promise<void> {
    if (version !== this.shown) {
      await CoreUtils.ignoreErrors(this.reading ?? this.refresh());
    }
  }
}
