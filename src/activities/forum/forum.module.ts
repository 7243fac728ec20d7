import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreScreen } from '@/platform/screen';
import {
  CORE_COURSE_CONTENTS_PAGE_NAME,
  CORE_COURSE_INDEX_PAGE_NAME,
} from '@/services/course/course';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { screenConditionalRoutes } from '@/services/navigation/route-helpers';
import {
  CoreCourseContentsRoutesModule,
  CoreCourseIndexRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';
import {
  AddonModForumDiscussionLinkHandler,
  AddonModForumModuleHandler,
  AddonModForumPostLinkHandler,
  AddonModForumPushClickHandler,
  AddonModForumTagAreaHandler,
} from './forum-handlers';
import { AddonModForumPrefetchHandler } from './forum-prefetch-handler';
import { ADDON_MOD_FORUM_PAGE_NAME, ADDON_MOD_FORUM_SEARCH_PAGE_NAME } from './forum-service';

const path = `${ADDON_MOD_FORUM_PAGE_NAME}/:courseId/:cmId`;

const discussionPage = {
  loadComponent: () =>
    import('./pages/discussion/discussion-page').then((m) => m.AddonModForumDiscussionPage),
  canDeactivate: [canLeaveGuard],
};

/** What a list of discussions leads to, below the path of the list. */
const itemRoutes = (place: string, data = {}): Routes => [
  {
    path: `${place}/new/:timeCreated`.replace(/^\//, ''),
    loadComponent: () =>
      import('./pages/new-discussion/new-discussion-page').then(
        (m) => m.AddonModForumNewDiscussionPage,
      ),
    canDeactivate: [canLeaveGuard],
    data,
  },
  { path: `${place}/:discussionId`.replace(/^\//, ''), ...discussionPage, data },
];
const isMobile = () => CoreScreen.isMobile;
const isTablet = () => CoreScreen.isTablet;

/** Where a forum is all that a course has, its items open from the contents of the course. */
const inContents = { discussionsPathPrefix: `${ADDON_MOD_FORUM_PAGE_NAME}/` };
const pathFromCourse = `${CORE_COURSE_INDEX_PAGE_NAME}/${CORE_COURSE_CONTENTS_PAGE_NAME}/${ADDON_MOD_FORUM_PAGE_NAME}`;

@NgModule({
  imports: [
    CoreMainMenuTabRoutesModule.forChild([
      {
        path: ADDON_MOD_FORUM_SEARCH_PAGE_NAME,
        loadComponent: () =>
          import('./pages/search/search-page').then((m) => m.AddonModForumSearchPage),
      },
      {
        path: `${ADDON_MOD_FORUM_PAGE_NAME}/discussion/:discussionId`,
        ...discussionPage,
        data: { swipeEnabled: false },
      },
      ...screenConditionalRoutes(itemRoutes(path), isMobile),
    ]),
    CoreCourseContentsRoutesModule.forChild({
      children: screenConditionalRoutes(
        itemRoutes(ADDON_MOD_FORUM_PAGE_NAME, inContents),
        isTablet,
      ),
    }),
    CoreCourseIndexRoutesModule.forChild({
      siblings: screenConditionalRoutes(itemRoutes(pathFromCourse, inContents), isMobile),
    }),
  ],
  providers: [
    provideActivity(AddonModForumModuleHandler, {
      prefetchHandler: AddonModForumPrefetchHandler,
      instanceIdParam: 'f',
      route: {
        path,
        loadComponent: () =>
          import('./pages/index/index-page').then((m) => m.AddonModForumIndexPage),
        children: screenConditionalRoutes(itemRoutes(''), isTablet),
      },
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
