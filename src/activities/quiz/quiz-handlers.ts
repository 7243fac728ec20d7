import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
} from '@/services/delegates/links/link-handler';
import { CoreContentLinksModuleGradeHandler } from '@/services/delegates/links/module-grade-handler';
import type {
  CorePushNotificationsClickHandler,
  CorePushNotificationsNotificationData,
} from '@/services/delegates/push-notifications-delegate';
import { CoreUrl } from '@/services/text/url';
import { CoreUtils } from '@/services/util/utils';
import { ADDON_MOD_QUIZ_FEATURE_NAME, AddonModQuiz } from './quiz-service';

/** Shows quizzes in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModQuiz;
  override supportedFeatures = {
    ...GRADED_ACTIVITY_FEATURES,
    [CoreConstants.FEATURE_CONTROLS_GRADE_VISIBILITY]: true,
    [CoreConstants.FEATURE_USES_QUESTIONS]: true,
  };

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./quiz-index')).AddonModQuizIndexComponent;
  }
}

export const AddonModQuizModuleHandler = makeSingleton(AddonModQuizModuleHandlerService);

/** Opens links to the grade of a quiz, which the quiz itself shows. */
class QuizGradeLinkHandler extends CoreContentLinksModuleGradeHandler {
  name = 'AddonModQuizGradeLinkHandler';
}
export const AddonModQuizGradeLinkHandler = new QuizGradeLinkHandler('AddonModQuiz', 'quiz');

/** Opens links to what somebody did in an attempt. */
class QuizReviewLinkHandler extends CoreContentLinksHandlerBase {
  name = 'AddonModQuizReviewLinkHandler';
  pattern = /\/mod\/quiz\/review\.php.*[?&]attempt=\d+/;
  override featureName = ADDON_MOD_QUIZ_FEATURE_NAME;

  getActions(
    _siteIds: string[],
    _url: string,
    { attempt, cmid, page }: Record<string, string>,
  ): CoreContentLinksActionData[] {
    return Number(cmid) ? [{ action: (siteId) => this.open(attempt, cmid, page, siteId) }] : [];
  }

  private async open(attempt: string, cmId: string, page = '0', siteId?: string): Promise<void> {
    const { AddonModQuizHelper } = await import('./quiz-helper');
    await AddonModQuizHelper.openReview(Number(attempt), Number(page), Number(cmId), siteId);
  }
}
export const AddonModQuizReviewLinkHandler = new QuizReviewLinkHandler();

/** Opens what notifications tell about attempts. */
@Injectable({ providedIn: 'root' })
export class AddonModQuizPushClickHandlerService implements CorePushNotificationsClickHandler {
  name = 'AddonModQuizPushClickHandler';
  priority = 200;
  featureName = ADDON_MOD_QUIZ_FEATURE_NAME;

  handles(notification: CorePushNotificationsNotificationData): boolean {
    const { notif, tavrekcomponent, name = '', customdata, contexturl } = notification;

    return (
      CoreUtils.isTrueOrOne(notif) &&
      tavrekcomponent === 'mod_quiz' &&
      ['submission', 'confirmation', 'attempt_overdue'].includes(name) &&
      !!(customdata?.['instance'] || contexturl)
    );
  }

  async handleClick(notification: CorePushNotificationsNotificationData): Promise<void> {
    const { name, site, courseid, contexturl = '', customdata = {} } = notification;
    const { id, attempt, page } = CoreUrl.extractUrlParams(contexturl);
    const instance = Number(customdata['instance']);
    if (name === 'submission' && instance && attempt && page) {
      const { AddonModQuizHelper } = await import('./quiz-helper');
      await AddonModQuizHelper.handleReviewLink(Number(attempt), Number(page), instance, site);
      return;
    }
    const cmId = Number(id);
    if (cmId) {
      const courseId = Number(courseid);
      await CoreUtils.ignoreErrors(AddonModQuiz.invalidateContent(cmId, courseId, site));
      const { CoreCourseHelper } = await import('@/services/course/course-helper');
      await CoreCourseHelper.navigateToModule(cmId, { courseId, siteId: site });
    }
  }
}

export const AddonModQuizPushClickHandler = makeSingleton(AddonModQuizPushClickHandlerService);
