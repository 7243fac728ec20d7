import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { backToCourse } from '@/services/course/back-to-course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { provideLink } from '@/services/delegates/link';
import { provideNotificationTap } from '@/services/delegates/notification-tap';
import { providePages } from '@/services/navigation/feature-pages';
import { provideTagArea } from '@/social/tag/provide-tag-area';

/** What a site switches off to have no forums in the app. */
const FEATURE = 'CoreCourseModuleDelegate_AddonModForum';

/** Shows forums in their course with the number of new posts, and opens them. */
export class AddonModForumModuleHandlerService extends CoreActivityHandler {
  override async getData(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<CoreCourseModuleDisplayData> {
    const data = await super.getData(module, courseId);
    if (module.uservisible !== false) {
      const { showUnreadPosts } = await import('./forum-in-course');
      await showUnreadPosts(data, module);
    }

    return data;
  }
}

@NgModule({
  providers: [
    provideActivity({
      modName: 'forum',
      handler: AddonModForumModuleHandlerService,
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_RATE]: true,
        [CoreConstants.FEATURE_PLAGIARISM]: true,
        [CoreConstants.FEATURE_MOD_PURPOSE]: 'collaboration',
      },
      main: () =>
        import('./components/index/forum-index').then((m) => m.AddonModForumIndexComponent),
      downloads: () =>
        import('./forum-prefetch-handler').then((m) => m.AddonModForumPrefetchHandler),
      updatesNames: /^configuration$|^.*files$|^discussions$/,
      sync: () => import('./forum-sync').then((m) => m.AddonModForumSync),
      instanceIdParam: 'f',
      items: {
        ':discussionId': () =>
          import('./pages/discussion/discussion-page').then((m) => m.AddonModForumDiscussionPage),
        'new/:timeCreated': () =>
          import('./pages/new-discussion/new-discussion-page').then(
            (m) => m.AddonModForumNewDiscussionPage,
          ),
      },
      itemLinkPath: 'discussion/:discussionId',
    }),
    providePages(
      {
        'forum/search': () =>
          import('./pages/search/search-page').then((m) => m.AddonModForumSearchPage),
      },
      backToCourse,
    ),
    provideLink({
      name: 'AddonModForumDiscussionLinkHandler',
      pattern: /\/mod\/forum\/discuss\.php.*([&?]d=\d+)/,
      feature: FEATURE,
      open: async (link) => (await import('./forum-links')).openDiscussion(link),
    }),
    provideLink({
      name: 'AddonModForumPostLinkHandler',
      pattern: /\/mod\/forum\/post\.php.*([?&](forum)=\d+)/,
      feature: FEATURE,
      isEnabled: ({ id }) => !!id('forum'),
      open: async (link) => (await import('./forum-links')).openNewDiscussion(link),
    }),
    provideNotificationTap({
      name: 'AddonModForumPushClickHandler',
      feature: FEATURE,
      component: 'mod_forum',
      kinds: ['posts'],
      handles: ({ contexturl, customdata }) => !!(contexturl || customdata?.['discussionid']),
      open: async (notification) => (await import('./forum-links')).openNotifiedPost(notification),
    }),
    provideTagArea({ name: 'AddonModForumTagAreaHandler', type: 'mod_forum/forum_posts' }),
  ],
})
export class AddonModForumModule {}
