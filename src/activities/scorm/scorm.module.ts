import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { provideFileRevisions } from '@/services/delegates/file-revisions';
import { CORE_PACKAGE_KEEPERS } from '@/services/packages/package-keepers';

/** Shows packages in their course, and opens them. */
export class AddonModScormModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'scorm',
      handler: AddonModScormModuleHandlerService,
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_MOD_PURPOSE]: 'interactivecontent',
      },
      main: () => import('./scorm-index').then((m) => m.AddonModScormIndexComponent),
      service: () => import('./scorm-service').then((m) => m.AddonModScorm),
      sync: () => import('./scorm-sync').then((m) => m.AddonModScormSync),
      instanceIdParam: 'a',
      hasGradeLinks: true,
      pages: {
        player: () => import('./player/player-page').then((m) => m.AddonModScormPlayerPage),
      },
      links: [
        {
          name: 'AddonModScormPlayerLinkHandler',
          pattern: /\/mod\/scorm\/player\.php.*[?&](id|a)=\d+/,
          open: async (link) => (await import('./open-player')).openPlayer(link),
        },
      ],
    }),
    provideFileRevisions({
      name: 'AddonModScormPluginFileHandler',
      component: 'mod_scorm',
      area: 'content',
    }),
    {
      provide: CORE_PACKAGE_KEEPERS,
      useValue: {
        kind: 'mod_scorm',
        load: () => import('./keep-tracks').then((m) => m.keepTracks),
      },
      multi: true,
    },
  ],
})
export class AddonModScormModule {}
