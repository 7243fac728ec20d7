/*
 * Hooks the files page into the app. Its routes join those of the main menu's pages, and an entry
 * in the user menu opens it by the same page name, so both take that name from one constant.
 */
import { NgModule } from '@angular/core';

import { provideUserEntry } from '@/services/delegates/user-entry';
import { provideMenuPageRoutes } from '@/services/delegates/menu-page';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';

const PAGE = 'private';

/**
 * Imported when a route asks for it, so the page's code isn't loaded at the start.
 */
const filesPage = () => import('./private-files-page').then((m) => m.AddonPrivateFilesIndexPage);

@NgModule({
  providers: [
    provideMenuPageRoutes({
      page: PAGE,
      component: filesPage,
      pages: { ':root/:folder': filesPage },
    }),
    provideUserEntry({
      name: 'AddonPrivateFiles',
      icon: 'fas-folder',
      title: 'addon.privatefiles.files',
      class: 'addon-privatefiles-handler',
      priority: 400,
      contexts: [CoreUserDelegateContext.USER_MENU],
      isOwnOnly: true,
      needs: 'core_files_get_files',
      // Without a current site the chain gives undefined, which the negation turns into true.
      isEnabledFor: () =>
        !CoreSites.getCurrentSite()?.isFeatureDisabled('CoreMainMenuDelegate_AddonPrivateFiles'),
      open: () => CoreNavigator.navigateToSitePath(PAGE),
    }),
  ],
})
export class AddonPrivateFilesModule {}
