import { openInActivity } from '@/course/module/open-in-activity';
import { CoreCourseHelper } from '@/services/course/course-helper';
import type { CoreFollowedLink } from '@/services/delegates/link';
import type { CorePushNotificationsNotificationData } from '@/services/delegates/push-notifications-delegate';
import { CoreGrades } from '@/services/grades/grades';
import { CoreGradesHelper } from '@/services/grades/grades-helper';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtils } from '@/services/util/utils';
import { AddonModLesson } from './lesson-service';

/** A link has brought the password of a lesson. It is as good as one that was typed. */
export async function keepPassword(
  cmId: number,
  password: string,
  siteId = CoreSites.getCurrentSiteId(),
): Promise<void> {
  await CoreUtils.ignoreErrors(AddonModLesson.storePassword(cmId, password, siteId));
  // What was read without it doesn't hold any more.
  await CoreUtils.ignoreErrors(AddonModLesson.invalidateContent(cmId, undefined, siteId));
}

/** Teachers see what somebody has done; everybody else their lesson. */
export async function openGrade({ id, siteId, show }: CoreFollowedLink): Promise<void> {
  await openInActivity(siteId, { cmId: id('id')! }, async ({ path, cmId, courseId }) => {
    const { access } = await AddonModLesson.getLesson(cmId, { siteId });
    if (access.canviewreports) {
      await show(`${path}/user-retake/${id('userid') ?? 0}`);
    } else {
      await CoreCourseHelper.navigateToModule(cmId, { courseId, siteId });
    }
  });
}

/** The report of a group, or one person's retake. */
export async function openReport({ id, params, siteId, show }: CoreFollowedLink): Promise<void> {
  const { action = 'reportoverview' } = params;
  if (!['reportoverview', 'reportdetail'].includes(action)) {
    return;
  }
  const open = async ({ path }: { path: string }) => {
    if (action === 'reportoverview') {
      await show(path, { action: 'report', group: id('group') ?? null });
      return;
    }
    // Retakes count from 0, so a link without a number names none.
    const retake = /^\d+$/.test(params['try'] ?? '') ? Number(params['try']) : undefined;
    await show(
      `${path}/user-retake/${id('userid')}`,
      retake === undefined ? undefined : { retake },
    );
  };
  await openInActivity(siteId, { cmId: id('id')! }, open, 'addon.mod_lesson.errorprocesslink');
}

/** A teacher has judged what somebody has written: their grades tell how, where they can see them. */
export async function openGradedEssay({
  courseid,
  customdata,
  site: siteId,
}: CorePushNotificationsNotificationData): Promise<void> {
  const courseId = Number(courseid);
  const cmId = Number(customdata?.['cmid']);
  if (await CoreGrades.isPluginEnabledForCourse(courseId, siteId)) {
    await CoreGradesHelper.goToGrades(courseId, undefined, cmId, siteId);
  } else {
    await CoreCourseHelper.navigateToModule(cmId, { courseId, siteId });
  }
}
