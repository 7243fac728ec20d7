import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';

/** Shows virtual classrooms in their course, and opens them. */
export class AddonModBBBModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'bigbluebuttonbn',
      name: 'AddonModBBB',
      handler: AddonModBBBModuleHandlerService,
      features: {
        ...ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_COMPLETION_HAS_RULES]: false,
        [CoreConstants.FEATURE_GRADE_OUTCOMES]: true,
      },
      main: () => import('./bbb-index').then((m) => m.AddonModBBBIndexComponent),
      instanceIdParam: 'bn',
      indexLinkName: 'AddonModBBBIndexLinkHandlerService',
    }),
  ],
})
export class AddonModBBBModule {}
