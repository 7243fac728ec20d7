import { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { getOwnAuthor } from '@/services/sync/own-author';
import { withoutNew } from '@/services/sync/with-unsent';
import { AddonModGlossary } from '../glossary-service';
import { entryPath } from '../glossary-sync';
import type { AddonModGlossaryRecord } from '../glossary.contract';
import { type AddonModGlossaryShownEntry, getShownEntries } from '../shown-entry';
import { type AddonModGlossaryWay, findEntries, partsOf } from './browse';

/** How many entries are drawn at once. */
const PER_PAGE = 50;

export interface AddonModGlossaryChoice {
  way: AddonModGlossaryWay;
  /** The name of the only part that shows; all show when it is empty. */
  part: string;
  search: string;
}

/** An entry in the list; the first one of a part tells its name. */
export type AddonModGlossaryListedEntry = AddonModGlossaryShownEntry & { part?: string };

/** The entries of a glossary, as somebody browses or searches them. */
export class AddonModGlossaryEntriesSource extends CoreActivityItemsSource<
  AddonModGlossaryListedEntry,
  AddonModGlossaryRecord,
  AddonModGlossaryChoice
> {
  override choice: AddonModGlossaryChoice = { way: 'letter', part: '', search: '' };
  /** The names of all parts among which people can choose. */
  parts: string[] = [];

  protected readonly provider = AddonModGlossary;
  private entries: Awaited<ReturnType<typeof getShownEntries>> = { added: [], others: [] };
  private listed: AddonModGlossaryListedEntry[] = [];

  getItemPath({ slug }: AddonModGlossaryListedEntry): string {
    return entryPath(slug);
  }

  protected readActivity(options: CoreSitesCommonWSOptions): Promise<AddonModGlossaryRecord> {
    return AddonModGlossary.getGlossary(this.CM_ID, options);
  }

  protected override async prepare(options: CoreSitesCommonWSOptions): Promise<void> {
    await super.prepare(options);
    const { added, others } = await getShownEntries(this.activity!, this.siteId);
    const unsent = added.map((entry) => entry.unsent!);
    const { userid: me } = await getOwnAuthor(this.siteId);
    this.entries = {
      added,
      others: withoutNew(others, unsent, (entry, written) => ({
        timecreated: entry.timecreated,
        isAlike: entry.userid === me && entry.concept === written.concept,
        isNamedIn: ({ entryid }: { entryid: number }) => entryid === entry.id,
      })),
    };
  }

  protected override async readUnsent(): Promise<AddonModGlossaryListedEntry[]> {
    const { search } = this.choice;

    return search ? findEntries(this.entries.added, search) : this.entries.added;
  }

  protected async readPage(page: number): Promise<CoreItemsPage<AddonModGlossaryListedEntry>> {
    if (!page) {
      this.listed = this.arrange();
    }
    const end = (page + 1) * PER_PAGE;

    return {
      items: this.listed.slice(page * PER_PAGE, end),
      hasMoreItems: this.listed.length > end,
    };
  }

  private arrange(): AddonModGlossaryListedEntry[] {
    const { way, part, search } = this.choice;
    const { others } = this.entries;
    if (search) {
      return findEntries(others, search);
    }
    const parts = partsOf(others, this.activity!, way);
    this.parts = parts.map(({ name }) => name);
    const isThere = this.parts.includes(part);

    return parts
      .filter(({ name }) => !isThere || name === part)
      .flatMap(({ name, entries }) =>
        entries.map((entry, index) => (index ? entry : { ...entry, part: name })),
      );
  }
}
