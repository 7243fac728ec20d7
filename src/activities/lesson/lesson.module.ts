import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import type { CoreContentLinksActionData } from '@/services/delegates/links/link-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';

const NAME = 'AddonModLesson';
const links = () => import('./lesson-links');

/** Opens links to lessons. One that brings the lesson's password leaves it on this device. */
class LessonIndexLinkHandler extends CoreContentLinksModuleIndexHandler {
  override async getActions(
    siteIds: string[],
    url: string,
    { userpassword, ...params }: Record<string, string>,
    courseId?: number,
  ): Promise<CoreContentLinksActionData[]> {
    const actions = await super.getActions(siteIds, url, params, courseId);

    return actions.map(({ action }) => ({
      action: async (siteId) => {
        if (userpassword) {
          await (await links()).keepPassword(Number(params['id']), userpassword, siteId);
        }
        await action(siteId);
      },
    }));
  }
}

@NgModule({
  providers: [
    provideActivity({
      modName: 'lesson',
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_MOD_PURPOSE]: 'interactivecontent',
      },
      main: () => import('./lesson-index').then((m) => m.AddonModLessonIndexComponent),
      service: () => import('./lesson-service').then((m) => m.AddonModLesson),
      sync: () => import('./lesson-sync').then((m) => m.AddonModLessonSync),
      indexLinkHandler: new LessonIndexLinkHandler(NAME, 'lesson'),
      pages: {
        player: () => import('./player/player-page').then((m) => m.AddonModLessonPlayerPage),
        'user-retake/:userId': () =>
          import('./user-retake/user-retake-page').then((m) => m.AddonModLessonUserRetakePage),
      },
      links: [
        {
          name: `${NAME}GradeLinkHandler`,
          pattern: /\/mod\/lesson\/grade\.php.*[?&]id=\d+/,
          open: async (link) => (await links()).openGrade(link),
        },
        {
          name: `${NAME}ReportLinkHandler`,
          pattern: /\/mod\/lesson\/report\.php.*([&?]id=\d+)/,
          isEnabled: ({ id, params }) => params['action'] !== 'reportdetail' || !!id('userid'),
          open: async (link) => (await links()).openReport(link),
        },
      ],
      taps: [
        {
          name: `${NAME}PushClickHandler`,
          kinds: ['graded_essay'],
          handles: ({ customdata }) => Number.isFinite(Number(customdata?.['cmid'] ?? NaN)),
          open: async (notification) => (await links()).openGradedEssay(notification),
        },
      ],
    }),
  ],
})
export class AddonModLessonModule {}
