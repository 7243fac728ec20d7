import { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { AddonModGlossary } from '../glossary-service';
import type { AddonModGlossaryRecord } from '../glossary.contract';
import { getUnsentEntries, slugOf } from '../shown-entry';
import {
  type AddonModGlossaryChoice,
  type AddonModGlossaryListedEntry,
  arrangeEntries,
  findEntries,
} from './browse';

/** How many entries are drawn at once. */
const PER_PAGE = 50;

/** The entries of a glossary, as somebody browses or searches them. */
export class AddonModGlossaryEntriesSource extends CoreActivityItemsSource<
  AddonModGlossaryListedEntry,
  AddonModGlossaryRecord,
  AddonModGlossaryChoice
> {
  override choice: AddonModGlossaryChoice = { mode: 'letter', search: '' };

  protected readonly provider = AddonModGlossary;
  private entries: AddonModGlossaryListedEntry[] = [];

  getItemPath(entry: AddonModGlossaryListedEntry): string {
    return `entry/${slugOf(entry)}`;
  }

  protected readActivity(options: CoreSitesCommonWSOptions): Promise<AddonModGlossaryRecord> {
    return AddonModGlossary.getGlossary(this.CM_ID, options);
  }

  protected override async readUnsent(): Promise<AddonModGlossaryListedEntry[]> {
    return findEntries(await getUnsentEntries(this.activity!.id, this.siteId), this.choice.search);
  }

  protected async readPage(page: number): Promise<CoreItemsPage<AddonModGlossaryListedEntry>> {
    if (!page) {
      this.entries = arrangeEntries(this.activity!, this.choice);
    }
    const end = (page + 1) * PER_PAGE;

    return {
      items: this.entries.slice(page * PER_PAGE, end),
      hasMoreItems: this.entries.length > end,
    };
  }
}
