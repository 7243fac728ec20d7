import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import { provideFileRevisions } from '@/services/delegates/file-revisions';

/** Shows pages in their course, and opens them. */
export class AddonModPageModuleHandlerService extends CoreActivityHandler {}

@NgModule({
  providers: [
    provideActivity({
      modName: 'page',
      handler: AddonModPageModuleHandlerService,
      features: RESOURCE_FEATURES,
      main: () => import('./page-index').then((m) => m.AddonModPageIndexComponent),
      downloads: () => import('./page-prefetch-handler').then((m) => m.AddonModPagePrefetchHandler),
      updatesNames: /^configuration$|^.*files$/,
      indexLinkName: 'AddonModPageLinkHandler',
      instanceIdParam: 'p',
    }),
    provideFileRevisions({
      name: 'AddonModPagePluginFileHandler',
      component: 'mod_page',
      area: 'content',
    }),
  ],
})
export class AddonModPageModule {}
