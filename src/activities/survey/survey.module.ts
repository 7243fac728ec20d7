import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';

/** Shows surveys in their course, and opens them. */
export class AddonModSurveyModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'survey',
      handler: AddonModSurveyModuleHandlerService,
      main: () => import('./survey-index').then((m) => m.AddonModSurveyIndexComponent),
      service: () => import('./survey-service').then((m) => m.AddonModSurvey),
      sync: () => import('./survey-sync').then((m) => m.AddonModSurveySync),
      indexLinkName: 'AddonModSurveyLinkHandler',
    }),
  ],
})
export class AddonModSurveyModule {}
