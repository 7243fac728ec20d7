import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';

/** Shows folders in their course, and opens them. */
export class AddonModFolderModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'folder',
      handler: AddonModFolderModuleHandlerService,
      features: RESOURCE_FEATURES,
      // All that they are comes with their course.
      needs: '',
      main: () => import('./folder-index').then((m) => m.AddonModFolderIndexComponent),
      downloads: () =>
        import('./folder-prefetch-handler').then((m) => m.AddonModFolderPrefetchHandler),
      indexLinkName: 'AddonModFolderLinkHandler',
      instanceIdParam: 'f',
    }),
  ],
})
export class AddonModFolderModule {}
