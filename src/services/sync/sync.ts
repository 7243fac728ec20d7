import { Injectable } from '@angular/core';

import { holdLock, isLocked } from '@/platform/locks';
import { makeSingleton } from '@/platform/singleton';
import { CoreEvents } from '@/services/events/events';
import { CoreSites } from '@/services/sites/sites';

interface Block {
  /** What is going on with the item, each until it ends. */
  operations: Set<string>;
  release(): void;
}

/**
 * Keeps synchronisation away from what somebody is working on, in whichever tab. A screen blocks its item when it opens
 * and unblocks it when it is left; an item stays blocked as long as anybody works on it.
 */
@Injectable({ providedIn: 'root' })
export class CoreSyncProvider {
  private readonly blocks = new Map<string, Block>();

  constructor() {
    // The pages of the account are gone, and those that end late can't tell any more whose they were.
    CoreEvents.on(CoreEvents.LOGOUT, ({ siteId }) => {
      for (const [key, block] of this.blocks) {
        if (key.startsWith(keyOf(siteId, ''))) {
          block.release();
          this.blocks.delete(key);
        }
      }
    });
  }

  /** Marks an item as in use. The operation tells different users of one item apart. */
  blockOperation(
    component: string,
    id: string | number,
    operation = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): void {
    const key = keyOf(siteId, component, id);
    const block = this.blocks.get(key) ?? { operations: new Set(), release: holdLock(key) };
    block.operations.add(operation);
    this.blocks.set(key, block);
  }

  /** Ends that mark. Does nothing when there is none. */
  unblockOperation(
    component: string,
    id: string | number,
    operation = '',
    siteId = CoreSites.getCurrentSiteId(),
  ): void {
    const key = keyOf(siteId, component, id);
    const block = this.blocks.get(key);
    if (block?.operations.delete(operation) && !block.operations.size) {
      block.release();
      this.blocks.delete(key);
    }
  }

  /** Whether somebody works on the item in this tab. */
  isBlocked(
    component: string,
    id: string | number,
    siteId = CoreSites.getCurrentSiteId(),
  ): boolean {
    return this.blocks.has(keyOf(siteId, component, id));
  }

  /** Runs the task unless somebody works on the item, in any tab. Then it answers nothing. */
  async runUnlessBlocked<Result>(
    component: string,
    id: string | number,
    siteId: string,
    task: () => Promise<Result>,
  ): Promise<Result | undefined> {
    // In this order: whoever blocks it while the other tabs are asked finds it not begun.
    const isInUse =
      (await isLocked(keyOf(siteId, component, id))) || this.isBlocked(component, id, siteId);

    return isInUse ? undefined : task();
  }
}

export const CoreSync = makeSingleton(CoreSyncProvider);

/** Marks one unsent thing: what is synchronised as a whole, such as a forum, may have the same number. */
export const unsentMark = (work: { name: string }, id: string) => `${work.name} ${id}`;

const keyOf = (siteId: string, component: string, id: string | number = '') =>
  `sync ${siteId} ${component}${component && ` ${id}`}`;
