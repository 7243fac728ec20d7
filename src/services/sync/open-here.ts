import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { CoreStorage } from '@/services/config/storage';
import { CoreDb } from '@/services/db/db';
import { CoreUtils } from '@/services/util/utils';

const tab = crypto.randomUUID();

/**
 * For screens that keep in their tab how far somebody is, such as in an attempt. When people have opened the same in another tab
 * and come back, the screen is told so, and reads it again; else it stays as it is. Make it where components are made.
 */
export class CoreOpenHere {
  /** Whether another tab had the same open while this one had no databases, the last time. */
  wasElsewhere: Promise<boolean> = Promise.resolve(false);

  private name?: string;

  constructor(
    private readonly siteId: string,
    readAgain: () => unknown,
  ) {
    CoreDb.returned.pipe(takeUntilDestroyed()).subscribe(async () => {
      this.wasElsewhere = CoreUtils.ignoreErrors(this.look(), false);
      if (await this.wasElsewhere) {
        readAgain();
      }
    });
    inject(DestroyRef).onDestroy(() => {
      if (this.name) {
        void CoreUtils.ignoreErrors(this.store.remove(this.name));
      }
    });
  }

  /** Says what is open here from now on, by a name of its own. */
  async note(name: string): Promise<void> {
    this.name = `open ${name}`;
    await CoreUtils.ignoreErrors(this.store.set(this.name, tab));
  }

  /** The screen has what was done there. */
  noteRead(): void {
    this.wasElsewhere = Promise.resolve(false);
  }

  private async look(): Promise<boolean> {
    const { name } = this;
    if (!name || (await this.store.get(name)) === tab) {
      return false;
    }
    await this.store.set(name, tab);

    return true;
  }

  private get store() {
    return CoreStorage.forSite({ id: this.siteId });
  }
}
