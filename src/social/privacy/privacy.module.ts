import { NgModule } from '@angular/core';

import { provideLink } from '@/services/delegates/link';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { providePages } from '@/services/navigation/feature-pages';
import { CoreNavigator } from '@/services/navigation/navigator';

const NEEDS = 'core_dataprivacy_get_requests';
const FEATURE = 'CoreUserDelegate_CoreDataPrivacy';

@NgModule({
  providers: [
    providePages({
      dataprivacy: () => import('./privacy-page').then((m) => m.CoreDataPrivacyMainPage),
    }),
    provideUserEntry({
      name: 'CoreDataPrivacy',
      icon: 'fas-user-shield',
      title: 'core.dataprivacy.pluginname',
      priority: 100,
      contexts: [CoreUserDelegateContext.USER_MENU, CoreUserDelegateContext.SITE],
      isOwnOnly: true,
      needs: NEEDS,
      open: () => CoreNavigator.navigateToSitePath('dataprivacy'),
    }),
    provideLink({
      name: 'CoreDataPrivacyLinkHandler',
      pattern: /\/dataprivacy\/(mydatarequests|createdatarequest)\.php/,
      feature: FEATURE,
      needs: NEEDS,
      open: ({ id, show }) => show('dataprivacy', { createType: id('type') }),
    }),
  ],
})
export class CoreDataPrivacyModule {}
