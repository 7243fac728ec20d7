import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import {
  type CoreListedWork,
  type CoreShownItem,
  type CoreShownItems,
  getShownItems,
} from '@/services/sync/shown-items';
import type { SiteActivityWithItems } from '@/services/sync/written-item.contract';
import { CoreActivityItemsSource } from './activity-items-source';
import type { CoreActivityProvider } from './activity-provider';
import type { CoreActivitySync } from './activity-sync';

/** An item with its activity, as a source reads them for the item's page. */
export type CoreItemInActivity<Source extends CoreWrittenItemsSource> = NonNullable<
  Awaited<ReturnType<Source['readItem']>>
>;

/**
 * The items that people write in an activity, all of which come with it. The list reads them here, and so do the page of an
 * item and its editor.
 */
export abstract class CoreWrittenItemsSource<
  Item extends CoreShownItem = CoreShownItem,
  Activity extends SiteActivityWithItems = SiteActivityWithItems,
  Choice extends object = object,
> extends CoreActivityItemsSource<Item, Activity, Choice> {
  /** What sends the items. */
  abstract readonly sync: CoreActivitySync;
  /** How it does so: an `itemWork` with a `list`. */
  abstract readonly work: CoreListedWork;
  /** What stands before an item's name in its path, as in "entry". */
  protected abstract readonly path: string;

  get provider(): CoreActivityProvider {
    return this.sync.provider;
  }

  /** What the list shows. */
  protected shown: CoreShownItems<Item> = { added: [], others: [] };

  /** Reads the activity by the id of its module. */
  protected abstract readonly getActivity: (
    cmId: number,
    options: CoreSitesCommonWSOptions,
  ) => Promise<Activity>;

  readActivity(options: CoreSitesCommonWSOptions): Promise<Activity> {
    return this.getActivity(this.CM_ID, options);
  }

  /** The path at which people read an item. */
  pathOf(slug: string): string {
    return `${this.path}/${slug}`;
  }

  override getItemPath({ slug }: Item): string {
    return this.pathOf(slug);
  }

  /** One item with its activity; nothing where it isn't there. */
  async readItem(
    slug: string,
    options: CoreSitesCommonWSOptions,
  ): Promise<{ item: Item; activity: Activity } | undefined> {
    const activity = await this.readActivity(options);
    const { added, others } = await this.join(activity);
    const item = [...added, ...others].find((one) => one.slug === slug);

    return item && { item, activity };
  }

  protected override async prepare(options: CoreSitesCommonWSOptions): Promise<void> {
    await super.prepare(options);
    const { added, others } = await this.join(this.activity!);
    this.shown = { added, others: others.filter(({ isTwin }) => !isTwin) };
  }

  protected override async readUnsent(): Promise<Item[]> {
    return this.shown.added;
  }

  protected override async readPage(_page: number): Promise<CoreItemsPage<Item>> {
    return { items: this.shown.others };
  }

  /** Shows the activity's items with what waits for them on this device. */
  private async join(activity: Activity): Promise<CoreShownItems<Item>> {
    return (await getShownItems(activity, this.work, this.siteId)) as CoreShownItems<Item>;
  }
}
