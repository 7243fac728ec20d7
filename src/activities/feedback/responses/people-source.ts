import { CoreActivityItemsSource } from '@/services/course/activity-items-source';
import { type CoreGroupInfo, CoreGroups } from '@/services/course/groups';
import type { CoreItemsPage } from '@/services/lists/paged-items-source';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type {
  AddonModFeedbackNonRespondent,
  AddonModFeedbackRecord,
  AddonModFeedbackResponse,
} from '../feedback.contract';
import { AddonModFeedback } from '../feedback-service';

/** How many they are, with those that aren't loaded. */
interface Count {
  total: number;
}

/** The people of a group: those who have answered a feedback, or those who haven't. */
abstract class PeopleSource<Item extends { id: number }> extends CoreActivityItemsSource<
  Item,
  AddonModFeedbackRecord,
  { group?: number },
  Count
> {
  override choice: { group?: number } = {};
  groupInfo?: CoreGroupInfo;

  protected readonly provider = AddonModFeedback;

  getItemPath({ id }: Item): string {
    return String(id);
  }

  protected readActivity(options: CoreSitesCommonWSOptions): Promise<AddonModFeedbackRecord> {
    return AddonModFeedback.getFeedback(this.CM_ID, options);
  }

  protected override async prepare(options: CoreSitesCommonWSOptions): Promise<void> {
    await super.prepare(options);
    this.groupInfo = await CoreGroups.getActivityGroupInfo(this.CM_ID, true, this.siteId);
    const group = CoreGroups.validateGroupId(this.choice.group, this.groupInfo);
    if (group !== this.choice.group) {
      this.choice = { group };
    }
  }
}

/** The completed responses to a feedback. */
export class AddonModFeedbackAttemptsSource extends PeopleSource<AddonModFeedbackResponse> {
  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonModFeedbackResponse, Count>> {
    const group = this.choice.group ?? 0;
    const { responses, total, hasmore } = await AddonModFeedback.getResponses(
      this.activity!,
      group,
      page,
      options,
    );

    return { items: responses, hasMoreItems: hasmore, about: { total } };
  }
}

/** Those who haven't answered a feedback. */
export class AddonModFeedbackNonRespondentsSource extends PeopleSource<AddonModFeedbackNonRespondent> {
  protected async readPage(
    page: number,
    options: CoreSitesCommonWSOptions,
  ): Promise<CoreItemsPage<AddonModFeedbackNonRespondent, Count>> {
    const group = this.choice.group ?? 0;
    const { users, total, hasmore } = await AddonModFeedback.getNonRespondents(
      this.activity!,
      group,
      page,
      options,
    );

    return { items: users, hasMoreItems: hasmore, about: { total } };
  }
}
