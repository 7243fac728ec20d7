import { CoreWrittenItemsSource } from '@/services/course/written-items-source';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { AddonModGlossary } from '../glossary-service';
import { AddonModGlossarySync, ENTRY } from '../glossary-sync';
import type { AddonModGlossaryRecord } from '../glossary.contract';
import type { AddonModGlossaryShownEntry } from '../shown-entry';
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
export class AddonModGlossaryEntriesSource extends CoreWrittenItemsSource<
  AddonModGlossaryListedEntry,
  AddonModGlossaryRecord,
  AddonModGlossaryChoice
> {
  override choice: AddonModGlossaryChoice = { way: 'letter', part: '', search: '' };
  /** The names of all parts among which people can choose. */
  parts: string[] = [];

  readonly sync = AddonModGlossarySync;
  readonly work = ENTRY;
  protected readonly path = 'entry';
  private listed: AddonModGlossaryListedEntry[] = [];

  protected readonly getActivity = AddonModGlossary.getGlossary;

  protected override async readUnsent(): Promise<AddonModGlossaryListedEntry[]> {
    const { search } = this.choice;

    return search ? findEntries(this.shown.added, search) : this.shown.added;
  }

  protected override async readPage(
    page: number,
  ): Promise<CoreItemsPage<AddonModGlossaryListedEntry>> {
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
    const { others } = this.shown;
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
