import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { CoreScreen } from '@/platform/screen';
import { screenConditionalRoutes } from '@/services/navigation/route-helpers';
import { CoreSettingsIndexPage } from './index/index-page';
import { fullPages, settingsSections } from './sections';

const sectionRoutes = settingsSections.map(({ route }) => route);

@NgModule({
  imports: [
    RouterModule.forChild([
      ...fullPages,
      ...screenConditionalRoutes(
        [{ path: '', pathMatch: 'full', component: CoreSettingsIndexPage }, ...sectionRoutes],
        () => CoreScreen.isMobile,
      ),
      ...screenConditionalRoutes(
        [
          {
            path: '',
            component: CoreSettingsIndexPage,
            children: [{ path: '', pathMatch: 'full', redirectTo: 'general' }, ...sectionRoutes],
          },
        ],
        () => CoreScreen.isTablet,
      ),
    ]),
  ],
})
export class CoreSettingsLazyModule {}
