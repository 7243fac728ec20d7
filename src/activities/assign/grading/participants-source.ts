import { CorePagedItemsSource } from '@/services/lists/paged-items-source';
import { CoreSites } from '@/services/sites/sites';
import { CoreOfflineSend } from '@/services/sync/offline-send';
import type { CoreOfflineEntry } from '@/services/sync/offline-store';
import type { AddonModAssignParticipant } from '../assign.contract';
import { AddonModAssign } from '../assign-service';
import { AddonModAssignSync, GRADE } from '../assign-sync';

/** Whose work to show: that in one state, what still needs a grade, or all. */
export type AssignFilter = 'submitted' | 'draft' | 'needgrading' | '';

export type AssignListEntry = AddonModAssignParticipant & { unsentGrade?: CoreOfflineEntry };

/** Those who take part in an assignment, for those who grade them. */
export class AddonModAssignParticipantsSource extends CorePagedItemsSource<AssignListEntry> {
  /**
   * Those who were in the list: somebody who has just been graded stays until the list is opened or refreshed, so that
   * one can go on to the next.
   */
  private readonly listed = new Set<number>();

  constructor(
    readonly cmId: number,
    readonly groupId: number,
    readonly filter: AssignFilter,
  ) {
    super();
  }

  async loadPageItems() {
    const assign = await AddonModAssign.getAssignment(this.cmId);
    const people = await AddonModAssign.getParticipants(assign, this.groupId);
    const siteId = CoreSites.getCurrentSiteId();
    const unsent = await CoreOfflineSend.getEntries(GRADE, siteId, String(assign.id));
    const isWanted = ({ id, status, requiregrading }: AddonModAssignParticipant) =>
      !this.filter ||
      this.listed.has(id) ||
      (this.filter === 'needgrading' ? requiregrading : status === this.filter);
    const wanted = people.filter(isWanted);
    wanted.forEach(({ id }) => this.listed.add(id));

    return {
      items: wanted.map((person) => {
        const id = AddonModAssignSync.getGradeSyncId(assign.id, person.id);

        return { ...person, unsentGrade: unsent.find((entry) => entry.id === id) };
      }),
    };
  }

  getItemPath({ id }: AssignListEntry): string {
    return String(id);
  }

  override getItemQueryParams() {
    return { groupId: this.groupId, filter: this.filter };
  }

  override async invalidateCache(): Promise<void> {
    this.listed.clear();
    await AddonModAssign.invalidateContent(this.cmId);
  }
}
