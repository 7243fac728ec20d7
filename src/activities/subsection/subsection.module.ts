import { NgModule, provideAppInitializer } from '@angular/core';

import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { AddonModSubsectionIndexLinkHandler } from './subsection-link-handler';

@NgModule({
  providers: [
    provideAppInitializer(() => {
      CoreContentLinksDelegate.registerHandler(AddonModSubsectionIndexLinkHandler);
    }),
  ],
})
export class AddonModSubsectionModule {}
