import { CoreCourse } from '@/services/course/course';
import { CoreCourseHelper } from '@/services/course/course-helper';
import { CoreFollowedLink } from '@/services/delegates/link';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreUrl } from '@/services/text/url';
import { ADDON_MOD_FEEDBACK_PAGE_NAME, AddonModFeedbackIndexTabName } from './feedback-service';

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

async function show(
  { id, siteId, show: open }: CoreFollowedLink,
  page: string,
  params?: Record<string, unknown>,
): Promise<void> {
  const readingStrategy = CoreSitesReadingStrategy.CACHE_FIRST;
  const task = async () => {
    const options = { siteId, readingStrategy };
    const { id: cmId, course } = await CoreCourse.getModuleBasicInfo(id('id')!, options);
    await open(`${ADDON_MOD_FEEDBACK_PAGE_NAME}/${course}/${cmId}${page}`, params);
  };
  await CoreDomUtils.showOperationModals(
    'core.loading',
    true,
    task,
    'addon.mod_feedback.errorlink',
  );
}
