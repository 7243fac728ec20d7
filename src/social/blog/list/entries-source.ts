import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { AddonBlog } from '../blog';
import type { AddonBlogEntriesFilter } from '../blog.contract';
import { type AddonBlogShownEntry, AddonBlogUnsentWork } from '../shown-entry';

const PER_PAGE = 10;

/** Entries of the blog: all, or those of somebody or about something. */
export class AddonBlogEntriesSource extends CoreSiteItemsSource<
  AddonBlogShownEntry,
  { onlyMine: boolean }
> {
  override choice = { onlyMine: false };
  canWrite = false;
  work?: AddonBlogUnsentWork;

  constructor(readonly FILTER: AddonBlogEntriesFilter) {
    super();
  }

  /** What people have chosen to see of them. */
  get shownFilter(): AddonBlogEntriesFilter {
    const own = this.choice.onlyMine && { userid: CoreSites.getCurrentSiteUserId() };

    return { ...this.FILTER, ...own };
  }

  getItemPath({ slug }: AddonBlogShownEntry): string {
    return `edit/${slug}`;
  }

  override async invalidateCache(): Promise<void> {
    await AddonBlog.invalidateEntries(this.FILTER, this.siteId);
  }

  protected override async prepare(): Promise<void> {
    const canWrite = AddonBlog.isEditingEnabled(this.siteId);
    this.canWrite = await CoreUtils.ignoreErrors(canWrite, this.canWrite);
  }

  protected override async readUnsent(): Promise<AddonBlogShownEntry[]> {
    this.work = await AddonBlogUnsentWork.read(this.siteId);

    return this.work.getNewEntries(this.shownFilter);
  }

  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonBlogShownEntry>> {
    const { shownFilter } = this;
    const { entries, totalentries } = await AddonBlog.getEntries(shownFilter, { ...options, page });
    const work = await AddonBlogUnsentWork.read(this.siteId);

    return {
      items: work.addTo(entries),
      hasMoreItems: !!entries.length && totalentries > (page + 1) * PER_PAGE,
    };
  }

  /** Entries that others have written meanwhile move the pages: none comes twice. */
  protected override setItems(items: AddonBlogShownEntry[], hasMoreItems: boolean): void {
    const bySlug = new Map(items.map((entry) => [entry.slug, entry]));
    super.setItems([...bySlug.values()], hasMoreItems);
  }
}
