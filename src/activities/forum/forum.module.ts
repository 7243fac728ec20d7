import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { backToCourse } from '@/services/course/back-to-course';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import type { CoreCourseModuleDisplayData } from '@/services/delegates/courses/course-module-delegate';
import { providePages } from '@/services/navigation/feature-pages';
import { provideTagArea } from '@/social/tag/provide-tag-area';

/** Shows forums in their course with the number of new posts, and opens them. */
export class AddonModForumModuleHandlerService extends CoreActivityHandler {
  override async getData(
    module: CoreCourseModuleData,
    courseId: number,
  ): Promise<CoreCourseModuleDisplayData> {
    const data = await super.getData(module, courseId);
    if (module.uservisible !== false) {
      const { showUnreadPosts } = await import('./forum-in-course');
      showUnreadPosts(data, module);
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
        'new/:timeCreated': () =>
          import('./pages/new-discussion/new-discussion-page').then(
            (m) => m.AddonModForumNewDiscussionPage,
          ),
        ':discussionId': () =>
          import('./pages/discussion/discussion-page').then((m) => m.AddonModForumDiscussionPage),
      },
      itemLinkPath: 'discussion/:discussionId',
      links: [
        {
          name: 'AddonModForumDiscussionLinkHandler',
          pattern: /\/mod\/forum\/discuss\.php.*([&?]d=\d+)/,
          open: async (link) => (await import('./forum-links')).openDiscussion(link),
        },
        {
          name: 'AddonModForumPostLinkHandler',
          pattern: /\/mod\/forum\/post\.php.*([?&](forum)=\d+)/,
          isEnabled: ({ id }) => !!id('forum'),
          open: async (link) => (await import('./forum-links')).openNewDiscussion(link),
        },
      ],
      taps: [
        {
          name: 'AddonModForumPushClickHandler',
          kinds: ['posts'],
          handles: ({ contexturl, customdata }) => !!(contexturl || customdata?.['discussionid']),
          open: async (notification) =>
            (await import('./forum-links')).openNotifiedPost(notification),
        },
      ],
    }),
    providePages(
      {
        'forum/search': () =>
          import('./pages/search/search-page').then((m) => m.AddonModForumSearchPage),
      },
      backToCourse,
    ),
    provideTagArea({ name: 'AddonModForumTagAreaHandler', type: 'mod_forum/forum_posts' }),
  ],
})
export class AddonModForumModule {}
