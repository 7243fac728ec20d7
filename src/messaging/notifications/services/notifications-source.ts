import { CorePagedItemsSource } from '@/services/lists/paged-items-source';
import { CoreItemsSourcesTracker } from '@/services/lists/items-sources-tracker';
import { CoreSites } from '@/services/sites/sites';
import {
  AddonNotifications,
  AddonNotificationsGetReadType,
  type AddonNotificationsNotification,
  AddonNotificationsProvider,
} from './notifications';

/** How far the notifications of one kind were read. */
interface Progress {
  ids: number[];
  isComplete: boolean;
}

const { BOTH, READ, UNREAD } = AddonNotificationsGetReadType;

/** The notifications of the current site, newest first. */
export class AddonNotificationsNotificationsSource extends CorePagedItemsSource<AddonNotificationsNotification> {
  private readonly siteId = CoreSites.getCurrentSiteId();
  /** When there are no more of these, the list is complete. */
  protected readonly lastKind: AddonNotificationsGetReadType = BOTH;
  private progress = new Map<AddonNotificationsGetReadType, Progress>();
  private isSearching = false;

  /** Reads on until one is there that may stand far down: twice as many each time, not hundreds of pages. */
  async find(id: number): Promise<AddonNotificationsNotification | undefined> {
    const found = () => this.getItems()?.find((item) => item.id === id);
    this.isSearching = true;
    try {
      while (!found() && !this.isCompleted()) {
        await this.load();
      }
    } finally {
      this.isSearching = false;
    }

    return found();
  }

  async loadPageItems(page: number) {
    // A list that is read anew takes the place of the one shown only when it is there.
    const progress: typeof this.progress = page ? this.progress : new Map();
    // It has as many then, for those who read far down.
    const shown = page && !this.isSearching ? 0 : (this.getItems()?.length ?? 0);
    const items = await this.loadKinds(progress, Math.max(shown, this.getPageLength()));
    this.progress = progress;

    return { items, hasMoreItems: !progress.get(this.lastKind)?.isComplete };
  }

  getItemPath({ id }: AddonNotificationsNotification): string {
    return String(id);
  }

  getPageLength(): number {
    return AddonNotificationsProvider.LIST_LIMIT;
  }

  override async invalidateCache(): Promise<void> {
    await AddonNotifications.invalidateNotificationsList(this.siteId);
  }

  protected loadKinds(progress: Map<AddonNotificationsGetReadType, Progress>, limit: number) {
    return this.loadNotifications(progress, BOTH, limit);
  }

  /**
   * Reads on among those of one kind. The list may have moved since the last page, as new ones came or others were read:
   * when the last one known isn't at its place any more, all is read again up to there, and nothing is left out.
   */
  protected async loadNotifications(
    progress: Map<AddonNotificationsGetReadType, Progress>,
    type: AddonNotificationsGetReadType,
    limit: number,
  ): Promise<AddonNotificationsNotification[]> {
    const ids = progress.get(type)?.ids ?? [];
    const known = new Set([...progress.values()].flatMap((part) => part.ids));
    const overlap = ids.length ? 1 : 0;
    let offset = ids.length - overlap;
    let found = await this.readPart(type, offset, limit + overlap);
    if (overlap && found[0]?.id !== ids.at(-1)) {
      offset = 0;
      found = await this.readPart(type, 0, limit + ids.length);
    }

    progress.set(type, {
      ids: [...ids.slice(0, offset), ...found.map(({ id }) => id)],
      isComplete: offset + found.length < ids.length + limit,
    });

    return found.filter(({ id }) => !known.has(id));
  }

  protected override setItems(items: AddonNotificationsNotification[], hasMore: boolean): void {
    const sorted = [...items].sort((a, b) => b.timecreated - a.timecreated || b.id - a.id);
    super.setItems(sorted, hasMore);
  }

  private readPart(type: AddonNotificationsGetReadType, offset: number, limit: number) {
    return AddonNotifications.getNotificationsWithStatus(type, {
      offset,
      limit,
      siteId: this.siteId,
    });
  }
}

/** The same of sites before 4.0: first the unread ones, then the others. */
export class AddonLegacyNotificationsNotificationsSource extends AddonNotificationsNotificationsSource {
  protected override readonly lastKind = READ;

  protected override async loadKinds(
    progress: Map<AddonNotificationsGetReadType, Progress>,
    limit: number,
  ) {
    const unread = progress.get(UNREAD)?.isComplete
      ? []
      : await this.loadNotifications(progress, UNREAD, limit);
    const room = limit - unread.length;
    const others =
      room > 0 && progress.get(UNREAD)!.isComplete
        ? await this.loadNotifications(progress, READ, room)
        : [];

    return [...unread, ...others];
  }
}

/** The source that all screens of the current site share. */
export function getNotificationsSource(): AddonNotificationsNotificationsSource {
  const isNew = CoreSites.getRequiredCurrentSite().isVersionGreaterEqualThan('4.0');

  return CoreItemsSourcesTracker.getOrCreateSource(
    isNew ? AddonNotificationsNotificationsSource : AddonLegacyNotificationsNotificationsSource,
    [],
  );
}
