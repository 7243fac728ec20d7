import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';

/** Links that several accounts on the device can open ask for one of them. */
@NgModule({
  providers: [
    provideAppInitializer(() =>
      CoreContentLinksHelper.registerSiteChooser(async () => {
        const { CoreContentLinksChooseSiteModalComponent } = await import('./choose-site-modal');
        return CoreContentLinksChooseSiteModalComponent;
      }),
    ),
  ],
})
export class CoreContentLinksModule {}
