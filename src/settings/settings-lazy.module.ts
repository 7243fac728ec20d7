/*
 * Registers the full-screen pages, then the index page together with the parts of the list, whose
 * routes are taken from the same table as their entries.
 */
import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { listRoutes } from '@/services/navigation/route-helpers';
import { CoreSettingsIndexPage } from './index/index-page';
import { fullPages, settingsSections } from './sections';

@NgModule({
  imports: [
    RouterModule.forChild([
      ...fullPages,
      ...listRoutes(
        { path: '', component: CoreSettingsIndexPage },
        settingsSections.map(({ route }) => route),
      ),
    ]),
  ],
})
export class CoreSettingsLazyModule {}
