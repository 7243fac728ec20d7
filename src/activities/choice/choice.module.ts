import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';

/** Shows choices in their course, and opens them. */
export class AddonModChoiceModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'choice',
      handler: AddonModChoiceModuleHandlerService,
      main: () => import('./choice-index').then((m) => m.AddonModChoiceIndexComponent),
      service: () => import('./choice-service').then((m) => m.AddonModChoice),
      sync: () => import('./choice-sync').then((m) => m.AddonModChoiceSync),
    }),
  ],
})
export class AddonModChoiceModule {}
