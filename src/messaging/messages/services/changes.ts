import { Injectable } from '@angular/core';
import { filter, map, merge, Observable, Subject } from 'rxjs';

import { CoreNetwork } from '@/platform/network';
import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { UiZone } from '@/platform/ui-zone';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { AddonMessages } from './messages';

/**
 * Notices when something in the user's messages changes on the site, while somebody can see the app. Not every device gets
 * pushes, so the site is asked for one number again and again. All screens share the question.
 */
@Injectable({ providedIn: 'root' })
export class AddonMessagesChangesProvider {
  private readonly changes = new Subject<string>();
  private readonly versions = new Map<string, number>();
  /** How often each of those who watch wants to know, in milliseconds. */
  private readonly intervals: number[] = [];
  private timer?: ReturnType<typeof setTimeout>;
  private isAsking = false;

  constructor() {
    const pushes = CorePushNotificationsDelegate.on('receive').pipe(
      filter(({ notif }) => CoreUtils.isFalseOrZero(notif)),
    );
    merge(CorePlatform.resume, CoreNetwork.onChange(), pushes).subscribe(() => this.look());
  }

  /** Emits at each change of the site's messages while it is the current site. Looks at least that often. */
  watch(siteId: string, interval: number): Observable<void> {
    return new Observable((subscriber) => {
      subscriber.add(
        this.changes
          .pipe(
            filter((id) => id === siteId),
            map(() => undefined),
          )
          .subscribe(subscriber),
      );
      this.intervals.push(interval);
      this.restart();

      return () => {
        this.intervals.splice(this.intervals.indexOf(interval), 1);
        this.restart();
      };
    });
  }

  /** Asks now. */
  async look(): Promise<void> {
    const siteId = CoreSites.getCurrentSiteId();
    const isSeen = document.visibilityState === 'visible';
    if (this.isAsking || !this.intervals.length || !siteId || !isSeen || !CoreNetwork.isOnline()) {
      return;
    }
    this.isAsking = true;
    const version = await CoreUtils.ignoreErrors(AddonMessages.getVersion(siteId));
    this.isAsking = false;
    if (version !== undefined && version !== this.versions.get(siteId)) {
      this.versions.set(siteId, version);
      UiZone.run(() => this.changes.next(siteId));
    }
  }

  private restart(): void {
    clearTimeout(this.timer);
    if (this.intervals.length) {
      const ask = () => this.look().finally(() => this.restart());
      this.timer = UiZone.runOutside(() => setTimeout(ask, Math.min(...this.intervals)));
    }
  }
}

export const AddonMessagesChanges = makeSingleton(AddonMessagesChangesProvider);
