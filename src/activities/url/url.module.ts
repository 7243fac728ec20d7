import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { AddonModUrlIndexLinkHandler, AddonModUrlModuleHandler } from './url-handlers';

@NgModule({
  providers: [
    provideActivity(AddonModUrlModuleHandler, { indexLinkHandler: AddonModUrlIndexLinkHandler }),
  ],
})
export class AddonModUrlModule {}
