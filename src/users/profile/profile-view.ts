import { CoreAnalytics, CoreAnalyticsEventType } from '@/services/analytics/analytics';
import { Translate } from '@/services/lang/translate';
import type { CoreSite } from '@/services/sites/site';
import { CoreUser } from '@/services/user/user';
import type { CoreUserProfileRecord } from '@/services/user/user.contract';

/** Why somebody can't be met: what people read about it. */
export type CoreUserAbsence = 'core.userdeleted' | 'core.usersuspended' | 'core.notenrolledprofile';

const ABSENCES: Record<string, CoreUserAbsence> = {
  userdeleted: 'core.userdeleted',
  wsaccessuserdeleted: 'core.userdeleted',
  wsaccessusersuspended: 'core.usersuspended',
  notenrolledprofile: 'core.notenrolledprofile',
};

/** What a refusal of the site tells about the person; nothing when it is about something else. */
export function readAbsence(error: unknown): CoreUserAbsence | undefined {
  const { errorcode } = (error ?? {}) as { errorcode?: string };

  return errorcode && Object.hasOwn(ABSENCES, errorcode) ? ABSENCES[errorcode] : undefined;
}

/** Tells that somebody's profile is looked at. Fails as the site does. */
export async function logProfileView(
  site: CoreSite,
  user: CoreUserProfileRecord,
  courseId?: number,
): Promise<void> {
  const isOwn = user.id === site.getUserId();
  const query = isOwn ? '' : `?id=${user.id}${courseId ? `&course=${courseId}` : ''}`;
  try {
    await CoreUser.logView(user.id, courseId, site.id);
  } finally {
    void CoreAnalytics.logEvent({
      type: CoreAnalyticsEventType.VIEW_ITEM,
      ws: 'core_user_view_user_profile',
      name: `${user.fullname}: ${Translate.instant('core.publicprofile')}`,
      data: { id: user.id, courseid: courseId, category: 'user' },
      url: `/user/profile.php${query}`,
    });
  }
}
