import { NgModule, provideAppInitializer } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { CoreMainMenuTabRoutesModule } from '@/services/navigation/route-registries';
import {
  AddonModForumDiscussionLinkHandler,
  AddonModForumModuleHandler,
  AddonModForumPostLinkHandler,
  AddonModForumPushClickHandler,
  AddonModForumTagAreaHandler,
} from './forum-handlers';
import { AddonModForumPrefetchHandler } from './forum-prefetch-handler';
import { ADDON_MOD_FORUM_SEARCH_PAGE_NAME } from './forum-service';

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      {
        path: ADDON_MOD_FORUM_SEARCH_PAGE_NAME,
        loadComponent: () =>
          import('./pages/search/search-page').then((m) => m.AddonModForumSearchPage),
      },
    ]),
  ],
  providers: [
    provideActivity(AddonModForumModuleHandler, {
      prefetchHandler: AddonModForumPrefetchHandler,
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
    provideAppInitializer(() => {
      CoreContentLinksDelegate.registerHandler(AddonModForumDiscussionLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModForumPostLinkHandler);
      CoreTagAreaDelegate.registerHandler(AddonModForumTagAreaHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonModForumPushClickHandler);
    }),
  ],
})
export class AddonModForumModule {}
