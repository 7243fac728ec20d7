import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { Translate } from '@/services/lang/translate';
import { CorePagedListManager } from '@/services/lists/paged-list-manager';
import { CoreUser } from '@/services/user/user';
import type { CoreUserParticipant } from '@/services/user/user.contract';
import { CoreUtils } from '@/services/util/utils';
import type { CoreUserParticipantsSource } from './participants-source';

export class CoreUserParticipantsManager extends CorePagedListManager<
  CoreUserParticipant,
  CoreUserParticipantsSource
> {
  protected override async logActivity(): Promise<void> {
    const courseId = this.getSource().COURSE_ID;
    await CoreUtils.ignoreErrors(CoreUser.logParticipantsView(courseId));
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM_LIST,
      ws: 'core_user_view_user_list',
      name: Translate.instant('core.user.participants'),
      data: { courseid: courseId, category: 'user' },
      url: `/user/index.php?id=${courseId}`,
    });
  }
}
