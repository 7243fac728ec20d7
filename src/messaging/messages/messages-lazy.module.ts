import { Injector, NgModule, Type } from '@angular/core';
import { type ActivatedRouteSnapshot, ROUTES, type Routes } from '@angular/router';

import { CoreNavigator } from '@/services/navigation/navigator';
import { listRoutes } from '@/services/navigation/route-helpers';
import { composeTabRoutes } from '@/services/navigation/route-registries';
import { AddonMessagesContacts35Page } from './contacts/contacts-35-page';
import { AddonMessagesContactsPage } from './contacts/contacts-page';
import { AddonMessagesDiscussionPage } from './discussion/discussion-page';
import { AddonMessagesDiscussions35Page } from './discussions-35/discussions-35-page';
import { AddonMessagesGroupConversationsPage } from './group-conversations/group-conversations-page';
import { AddonMessagesMainMenuHandlerService } from './main-menu-handler';
import { AddonMessagesSearchPage } from './search/search-page';
import { AddonMessages } from './services/messages';

const discussions: Routes = [
  { path: 'discussion/user/:userId', component: AddonMessagesDiscussionPage },
  { path: 'discussion/:conversationId', component: AddonMessagesDiscussionPage },
];

/** A list with its conversations. */
function list(path: string, component: Type<unknown>, isRoot = false): Routes {
  const { PAGE_NAME } = AddonMessagesMainMenuHandlerService;
  const data = isRoot ? { mainMenuTabRoot: PAGE_NAME } : {};

  return listRoutes({ path, component, data }, discussions);
}

/** The first page of the tab depends on what the site can do. */
function messagesIndexGuard(route: ActivatedRouteSnapshot) {
  const page = AddonMessages.isGroupMessagingEnabled() ? 'group-conversations' : 'index';

  return CoreNavigator.redirectTo(`/main/messages/${page}`, CoreNavigator.getRouteParams(route));
}

function buildRoutes(injector: Injector): Routes {
  return [
    ...list('contacts', AddonMessagesContactsPage),
    ...list('index', AddonMessagesDiscussions35Page, true),
    ...list('contacts-35', AddonMessagesContacts35Page),
    ...list('group-conversations', AddonMessagesGroupConversationsPage, true),
    ...list('search', AddonMessagesSearchPage),
    ...discussions,
    {
      path: 'message-settings',
      loadChildren: () =>
        import('./settings/settings-lazy.module').then((m) => m.AddonMessagesSettingsLazyModule),
    },
    ...composeTabRoutes(injector, {
      pathMatch: 'full',
      children: [],
      canActivate: [messagesIndexGuard],
    }),
  ];
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class AddonMessagesLazyModule {}
