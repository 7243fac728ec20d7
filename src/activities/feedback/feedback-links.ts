import { openInActivity } from '@/course/module/open-in-activity';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreFollowedLink } from '@/services/delegates/link';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { CoreUrl } from '@/services/text/url';
import { AddonModFeedbackIndexTabName } from './feedback-service';

export const openAnalysis = (link: CoreFollowedLink): Promise<void> =>
  show(link, '', { tab: AddonModFeedbackIndexTabName.ANALYSIS });

/** At the page that the link names, or where the person was. */
export function openForm(link: CoreFollowedLink): Promise<void> {
  const page = link.params['gopage'] ?? '';

  return show(link, '/form', /^\d+$/.test(page) ? { page: Number(page) } : undefined);
}

export const openPreview = (link: CoreFollowedLink): Promise<void> =>
  show(link, '/form', { preview: true });

export const openNonRespondents = (link: CoreFollowedLink): Promise<void> =>
  show(link, '/nonrespondents');

/** All responses, or the one that the link names. */
export function openResponses(link: CoreFollowedLink): Promise<void> {
  const response = link.id('showcompleted');

  return show(link, `/attempts${response ? `/${response}` : ''}`);
}

/** Somebody has answered, or reminds people to do so. */
export async function openNotification(
  notification: CorePushNotificationsNotificationData,
): Promise<void> {
  const { name, site: siteId, courseid, contexturl: url = '' } = notification;
  const link = new CoreFollowedLink(url, CoreUrl.extractUrlParams(url), siteId, Number(courseid));
  if (name === 'submission') {
    await openResponses(link);
  } else {
    const { courseId } = link;
    await CoreCourseHelper.navigateToModule(link.id('id') ?? 0, { courseId, siteId });
  }
}

const show = (
  { id, siteId, show: open }: CoreFollowedLink,
  page: string,
  params?: Record<string, unknown>,
): Promise<void> =>
  openInActivity(
    siteId,
    { cmId: id('id')! },
    ({ path }) => open(`${path}${page}`, params),
    'addon.mod_feedback.errorlink',
  );
