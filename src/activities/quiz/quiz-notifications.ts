/*
 * Turns a notification into a navigation: the parameters of its web address and the `instance` in
 * its custom data decide between the review of one attempt and the quiz itself.
 */
import { CoreCourseHelper } from '@/services/course/course-helper';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { AddonModQuizHelper } from './quiz-helper';
import { AddonModQuiz } from './quiz-service';

/** Opens what a notification tells: an attempt that was submitted, else its quiz. */
export async function openNotifiedAttempt(
  notification: CorePushNotificationsNotificationData,
): Promise<void> {
  const { name, site, courseid, contexturl = '', customdata = {} } = notification;
  const { id, attempt, page } = CoreUrl.extractUrlParams(contexturl);
  const instance = Number(customdata['instance']);
  if (name === 'submission' && instance && attempt && page) {
    await AddonModQuizHelper.handleReviewLink(Number(attempt), Number(page), instance, site);
    return;
  }
  const cmId = Number(id);
  // A missing id becomes NaN and an empty one 0, so in both cases nothing opens.
  if (cmId) {
    const courseId = Number(courseid);
    // Awaited first, so that the quiz doesn't open with what was stored before; a failure here
    // still lets it open.
    await CoreUtils.ignoreErrors(AddonModQuiz.invalidateContent(cmId, courseId, site));
    await CoreCourseHelper.navigateToModule(cmId, { courseId, siteId: site });
  }
}
