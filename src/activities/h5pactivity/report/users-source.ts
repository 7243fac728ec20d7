/*
 * Reads the participants of an activity in pages and adds a profile and a score to each. The
 * activity has to be there before the first page, since its id selects the people and its
 * grademethod decides how scoreOf works out the percentage.
 */
import { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import {
  AddonModH5PActivity,
  type AddonModH5PActivityAttempts,
  type AddonModH5PActivityRecord,
} from '../h5pactivity-service';
import { scoreOf } from './score';

/** Somebody who takes part in a content. */
export interface AddonModH5PActivityPerson extends AddonModH5PActivityAttempts {
  /** Absent when it can't be read. */
  user?: CoreUserProfileRecord;
  /** In percent. */
  score?: number;
}

/** The people who take part in a content, with their attempts. */
export class AddonModH5PActivityUsersSource extends CoreActivityItemsSource<
  AddonModH5PActivityPerson,
  AddonModH5PActivityRecord
> {
  protected readonly provider = AddonModH5PActivity;

  /**
   * The person's id as text, such as "7" for 7.
   */
  getItemPath({ userid }: AddonModH5PActivityPerson): string {
    return String(userid);
  }

  protected readActivity(options: CoreSitesCommonWSOptions): Promise<AddonModH5PActivityRecord> {
    return AddonModH5PActivity.getH5PActivity(this.COURSE_ID, this.CM_ID, options);
  }

  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonModH5PActivityPerson>> {
    // The assertion relies on the activity having been read by now; destructuring undefined would
    // throw.
    const { id, grademethod } = this.activity!;
    const { users, canLoadMore } = await AddonModH5PActivity.getUsersAttempts(id, {
      ...options,
      cmId: this.CM_ID,
      page,
    });
    // Profiles are requested all at once, and Promise.all keeps the order of users. The error of a
    // failed profile is dropped, so one person can't fail the whole page. With grademethod 2,
    // attempts of 1/2 and 1/3 give a score of 42.
    const items = await Promise.all(
      users.map(async (person) => ({
        ...person,
        user: await CoreUtils.ignoreErrors(
          CoreUser.getProfile(person.userid, this.COURSE_ID, true, options.siteId),
        ),
        score: scoreOf(grademethod, person),
      })),
    );

    return { items, hasMoreItems: canLoadMore };
  }
}
