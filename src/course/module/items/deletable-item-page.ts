import { Directive } from '@angular/core';

import type { CoreActivityProvider } from '@/services/course/activity-provider';
import type { CoreActivitySync } from '@/services/course/activity-sync';
import type { CoreAnyOfflineWork } from '@/services/sync/offline-work';
import type { CoreDeletableItem } from '@/ui/list/item';
import type { CoreBesideList } from '@/ui/split-view/beside-list';
import { CoreActivityItemPage } from './activity-item-page';

export interface CoreDeletableContent {
  /** Nothing where there is none to show. `slug` names one that the site may not have yet; else its id does. */
  item?: CoreDeletableItem & { id: number; slug?: string };
  activity: { id: number };
}

/**
 * The base of the screens that show an item. Where its work says how the site deletes it, people can do so there, and keep
 * the item while that waits.
 */
@Directive()
export abstract class CoreDeletableItemPage<
  Content extends CoreDeletableContent,
> extends CoreActivityItemPage<Content> {
  abstract override readonly beside: CoreBesideList & {
    readonly source: { readonly sync: CoreActivitySync; readonly work: CoreAnyOfflineWork };
  };

  /** Whoever comes from the list, or has just written the item, needn't wait for the site. */
  protected override readonly showsStoredFirst = true;

  /** What tells the item from others, where that isn't the name on the screen. */
  protected readonly nameOf?: (item: NonNullable<Content['item']>) => string;

  protected get provider(): CoreActivityProvider {
    return this.beside.source.sync.provider;
  }

  getDeletable(): CoreDeletableItem | undefined {
    return this.beside.source.work.deletion && this.content()?.item;
  }

  /** Asks, deletes the item, and goes back to the list. */
  async delete(name?: string): Promise<void> {
    const { sync, work } = this.beside.source;
    const title = this.nameOf?.(this.content()!.item!) ?? name;
    if (await sync.delete(work, { ...this.place, title }, this.siteId)) {
      await this.beside.leave();
    }
  }

  async restore(): Promise<void> {
    const { sync, work } = this.beside.source;
    await sync.restore(work, this.place, this.siteId);
  }

  private get place(): { instance: number; id: string } {
    const { activity, item } = this.content()!;
    const { id, slug = String(id) } = item!;

    return { instance: activity.id, id: slug };
  }
}
