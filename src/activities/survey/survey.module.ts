import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { AddonModSurveyModuleHandler } from './survey-handlers';

@NgModule({
  providers: [
    provideActivity(AddonModSurveyModuleHandler, {
      indexLinkHandler: new CoreContentLinksModuleIndexHandler(
        'AddonModSurvey',
        'survey',
        undefined,
        'AddonModSurveyLinkHandler',
      ),
    }),
  ],
})
export class AddonModSurveyModule {}
