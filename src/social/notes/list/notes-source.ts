import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import { CoreSiteItemsSource } from '@/services/lists/site-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import { AddonNotes, type AddonNotesByType, type AddonNotesNote } from '../notes';
import type { AddonNotesPublishState } from '../notes.contract';

/** The notes of one kind about everybody in a course, or about one person. All kinds come in one answer. */
export class AddonNotesSource extends CoreSiteItemsSource<
  AddonNotesNote,
  { type: AddonNotesPublishState }
> {
  override choice: { type: AddonNotesPublishState } = { type: 'course' };
  /** Whom they are about, when it is one person. */
  user?: CoreUserProfileRecord;

  private answer?: Promise<AddonNotesByType>;

  constructor(
    readonly COURSE_ID: number,
    readonly USER_ID?: number,
  ) {
    super();
  }

  /** They have no screens of their own. */
  getItemPath(): string {
    return '';
  }

  override async invalidateCache(): Promise<void> {
    await AddonNotes.invalidateNotes(this.COURSE_ID, this.USER_ID, this.siteId);
  }

  protected override async prepare(options: CoreSitesCommonWSOptions): Promise<void> {
    const { COURSE_ID, USER_ID, siteId } = this;
    const answer = AddonNotes.getNotes(COURSE_ID, USER_ID, options);
    const [, user] = await Promise.all([
      CoreUtils.promiseWorks(answer),
      USER_ID && CoreUtils.ignoreErrors(CoreUser.getProfile(USER_ID, COURSE_ID, true, siteId)),
    ]);
    // Not before: another kind shows at once.
    this.answer = answer;
    this.user = user || undefined;
  }

  protected override async readUnsent(): Promise<AddonNotesNote[]> {
    return this.show(await AddonNotes.getUnsentNotes(this.COURSE_ID, this.USER_ID, this.siteId));
  }

  protected async readPage(): Promise<CoreItemsPage<AddonNotesNote>> {
    const notes = await this.show(await this.answer!);

    return { items: notes.filter(({ offline }) => !offline) };
  }

  private async show(byType: AddonNotesByType): Promise<AddonNotesNote[]> {
    const { COURSE_ID, USER_ID, siteId } = this;
    const notes = byType[`${this.choice.type}notes`].map((note) => ({ ...note }));
    await AddonNotes.setOfflineDeletedNotes(notes, COURSE_ID, siteId);

    return USER_ID ? notes : AddonNotes.getNotesUserData(notes, COURSE_ID, siteId);
  }
}
