import { NgModule, provideAppInitializer } from '@angular/core';
import type { Routes } from '@angular/router';

import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreMainMenuDelegate } from '@/services/delegates/main-menu-delegate';
import { CorePushNotificationsDelegate } from '@/services/delegates/push-notifications-delegate';
import { CoreUserDelegate } from '@/services/delegates/user-delegate';
import {
  CoreMainMenuChildRoutesModule,
  CoreMainMenuTabRoutesModule,
} from '@/services/navigation/route-registries';
import { messagesSyncCronHandler } from './cron-handler';
import {
  AddonMessagesMainMenuHandler,
  AddonMessagesMainMenuHandlerService,
} from './main-menu-handler';
import {
  AddonMessagesContactRequestLinkHandler,
  AddonMessagesIndexLinkHandler,
  AddonMessagesPushClickHandler,
  AddonMessagesSendMessageUserHandler,
} from './ways-in';

const routes: Routes = [
  {
    path: AddonMessagesMainMenuHandlerService.PAGE_NAME,
    loadChildren: () => import('./messages-lazy.module').then((m) => m.AddonMessagesLazyModule),
  },
];

@NgModule({
  imports: [
    CoreMainMenuChildRoutesModule.forChild({ children: routes }),
    CoreMainMenuTabRoutesModule.forChild(routes),
  ],
  providers: [
    provideAppInitializer(() => {
      CoreMainMenuDelegate.registerHandler(AddonMessagesMainMenuHandler);
      CoreCronDelegate.register(AddonMessagesMainMenuHandler);
      CoreCronDelegate.register(messagesSyncCronHandler);
      CoreContentLinksDelegate.registerHandler(AddonMessagesIndexLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonMessagesContactRequestLinkHandler);
      CorePushNotificationsDelegate.registerClickHandler(AddonMessagesPushClickHandler);
      CoreUserDelegate.registerHandler(AddonMessagesSendMessageUserHandler);
    }),
  ],
})
export class AddonMessagesModule {}
