import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUser, CoreUserProvider } from '@/services/user/user';
import type { CoreUserParticipant } from '@/services/user/user.contract';

/** Those who take part in a course: all, or those whom a search has found. */
export class CoreUserParticipantsSource extends CoreSiteItemsSource<CoreUserParticipant> {
  readonly SEARCH_QUERY: string | null;

  constructor(
    readonly COURSE_ID: number,
    searchQuery?: string | null,
    /** The activity at which each person's grades open. */
    readonly MODULE_ID?: number,
  ) {
    super();
    this.SEARCH_QUERY = searchQuery ?? null;
  }

  static override getSourceId(
    courseId: number,
    searchQuery?: string | null,
    moduleId?: number,
  ): string {
    return `participants-${courseId}-${searchQuery ?? '__empty__'}-${moduleId ?? ''}`;
  }

  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<CoreUserParticipant>> {
    const { COURSE_ID: courseId, SEARCH_QUERY: search } = this;
    const limit = CoreUserProvider.PARTICIPANTS_LIST_LIMIT;
    const { participants, canLoadMore } = search
      ? await CoreUser.searchParticipants(courseId, search, { ...options, page })
      : await CoreUser.getParticipants(courseId, page * limit, limit, options);

    return { items: participants, hasMoreItems: canLoadMore };
  }

  getItemPath({ id }: CoreUserParticipant): string {
    return String(id);
  }

  override getItemQueryParams() {
    return { search: this.SEARCH_QUERY, cmId: this.MODULE_ID };
  }

  override async invalidateCache(): Promise<void> {
    await CoreUser.invalidateParticipantsList(this.COURSE_ID);
  }
}
