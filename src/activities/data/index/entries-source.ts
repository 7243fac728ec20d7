import { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUtils } from '@/services/util/utils';
import {
  ADDON_MOD_DATA_ENTRIES_PAGE_SIZE,
  AddonModData,
  type AddonModDataChoice,
  NEWEST_FIRST,
} from '../data-service';
import { AddonModDataSync, ENTRY } from '../data-sync';
import type { AddonModDataRecord } from '../data.contract';
import { fits, sortEntries } from '../search/find';
import { type AddonModDataShownEntry, AddonModDataUnsent } from '../shown-entry';

/** An entry of the list, with the page on which it stands. */
export type AddonModDataListedEntry = AddonModDataShownEntry & { page: number };

interface AboutEntries {
  /** How many entries are found, and how many there are. */
  count: number;
  countAll: number;
  /** Whether only this device was searched, without a connection. */
  isLocalSearch: boolean;
}

/** The entries of a database, as somebody has chosen to see them. */
export class AddonModDataEntriesSource extends CoreActivityItemsSource<
  AddonModDataListedEntry,
  AddonModDataRecord,
  AddonModDataChoice,
  AboutEntries
> {
  groupInfo?: CoreGroupInfo;
  /** How many entries of this device the site will have, and hasn't counted. */
  uncounted = 0;

  readonly sync = AddonModDataSync;
  readonly work = ENTRY;
  protected readonly provider = AddonModData;
  /** What waited when the last page was read. */
  private waiting?: AddonModDataUnsent;

  /** Why there are none. What other devices have written is only known with a connection. */
  get emptyText(): string {
    return this.about?.isLocalSearch ? 'addon.mod_data.nonehere' : 'addon.mod_data.norecords';
  }

  getItemPath({ id }: AddonModDataListedEntry): string {
    return String(id);
  }

  /** Reads other entries. When they can't be had, it keeps those that it has. */
  async show(choice: AddonModDataChoice): Promise<void> {
    this.choice = choice;
    try {
      await this.reload();
    } catch (error) {
      this.returnToLoadedChoice();
      throw error;
    }
  }

  protected async readActivity(options: CoreSitesCommonWSOptions): Promise<AddonModDataRecord> {
    const [database, groupInfo] = await Promise.all([
      AddonModData.getDatabase(this.CM_ID, options),
      CoreUtils.ignoreErrors(AddonModData.getGroupInfo(this.CM_ID, this.siteId)),
    ]);
    this.groupInfo = groupInfo;
    // Where groups see each other, people begin with one for which they can write.
    const own = groupInfo?.visibleGroups
      ? groupInfo.groups.find(({ id }) => database.addgroups.includes(id))?.id
      : 0;
    const chosen = this.choice?.groupId ?? own ?? 0;
    const groupId = groupInfo ? CoreGroups.validateGroupId(chosen, groupInfo) : chosen;
    if (groupId !== this.choice?.groupId) {
      this.choice = { ...NEWEST_FIRST, ...this.choice, groupId };
    }

    return database;
  }

  protected override async readUnsent(): Promise<AddonModDataListedEntry[]> {
    const { added } = this.waiting ?? (await this.readWaiting());

    return added
      .filter((entry) => fits(entry, this.activity!.fields, this.choice!))
      .map((entry) => ({ ...entry, page: 0 }));
  }

  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonModDataListedEntry, AboutEntries>> {
    const choice = this.choice!;
    const { fields } = this.activity!;
    this.waiting = undefined;
    const found = await this.readEntries(page, options);
    const { entries, count, countall, ratinginfo, isLocalSearch } = found;
    // Not before: what was sent meanwhile is among those of the site.
    const waiting = await this.readWaiting();
    const others = waiting.withoutAdded(entries, fields);
    const twice = entries.length - others.length;
    const countUnsent = (wanted: Pick<AddonModDataChoice, 'groupId' | 'search'>) =>
      waiting.added.filter((entry) => fits(entry, fields, wanted)).length;

    return {
      items: waiting.applyTo(others).map((entry) => ({ ...entry, ratinginfo, page })),
      hasMoreItems: (page + 1) * ADDON_MOD_DATA_ENTRIES_PAGE_SIZE < count,
      about: {
        count: count - twice + countUnsent(choice),
        countAll: countall - twice + countUnsent({ groupId: choice.groupId }),
        isLocalSearch,
      },
    };
  }

  private async readWaiting(): Promise<AddonModDataUnsent> {
    this.waiting = await AddonModDataUnsent.read(this.activity!, this.siteId);
    this.uncounted = this.waiting.added.filter(({ unsent }) => !unsent?.problem).length;

    return this.waiting;
  }

  /** Without a connection, people can search what is on this device, and see it in another order. */
  private async readEntries(page: number, options: CoreSitesCommonWSOptions) {
    const { activity, siteId } = this;
    const choice = this.choice!;
    try {
      const answer = await AddonModData.getEntries(activity!, choice, page, options);

      return { ...answer, isLocalSearch: false };
    } catch (error) {
      const { fields, id } = activity!;
      // The next page of a list that the site has sent isn't among them.
      const isOwn = !page || this.about?.isLocalSearch;
      const all =
        isOwn && !CoreUtils.isWebServiceError(error)
          ? await AddonModData.getStoredEntries(id, siteId)
          : [];
      if (!all.length) {
        throw error;
      }
      const inGroup = all.filter((entry) => fits(entry, fields, { groupId: choice.groupId }));
      const found = sortEntries(inGroup, fields, choice).filter((entry) =>
        fits(entry, fields, choice),
      );
      const start = page * ADDON_MOD_DATA_ENTRIES_PAGE_SIZE;

      return {
        entries: found.slice(start, start + ADDON_MOD_DATA_ENTRIES_PAGE_SIZE),
        count: found.length,
        countall: inGroup.length,
        ratinginfo: undefined,
        isLocalSearch: true,
      };
    }
  }
}
