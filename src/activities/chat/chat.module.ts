import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { pageRoutes } from '@/services/navigation/feature-pages';
import { listRoutes } from '@/services/navigation/route-helpers';

/** Shows chats in their course, and opens them. */
export class AddonModChatModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'chat',
      handler: AddonModChatModuleHandlerService,
      features: { ...ACTIVITY_FEATURES, [CoreConstants.FEATURE_GRADE_OUTCOMES]: true },
      main: () => import('./chat-index').then((m) => m.AddonModChatIndexComponent),
      service: () => import('./chat-service').then((m) => m.AddonModChat),
      instanceIdParam: 'c',
      indexLinkName: 'AddonModChatIndexLinkHandlerService',
      pages: { live: () => import('./live/chat-page').then((m) => m.AddonModChatChatPage) },
      routes: (path) =>
        listRoutes(
          {
            path: `${path}/sessions`,
            loadComponent: () =>
              import('./sessions/sessions-page').then((m) => m.AddonModChatSessionsPage),
          },
          pageRoutes({
            ':sessionStart/:sessionEnd': () =>
              import('./sessions/session-messages-page').then(
                (m) => m.AddonModChatSessionMessagesPage,
              ),
          }),
        ),
    }),
  ],
})
export class AddonModChatModule {}
