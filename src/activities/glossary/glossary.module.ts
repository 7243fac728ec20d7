import { NgModule, provideAppInitializer } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreTagAreaDelegate } from '@/services/delegates/tag-area-delegate';
import {
  AddonModGlossaryEditLinkHandler,
  AddonModGlossaryEntryLinkHandler,
  AddonModGlossaryIndexLinkHandler,
  AddonModGlossaryModuleHandler,
  AddonModGlossaryTagAreaHandler,
} from './glossary-handlers';

const editPage = () => import('./edit/edit-page').then((m) => m.AddonModGlossaryEditPage);

@NgModule({
  providers: [
    provideActivity(AddonModGlossaryModuleHandler, {
      indexLinkHandler: new AddonModGlossaryIndexLinkHandler(),
      items: {
        'entry/:entrySlug': () =>
          import('./entry/entry-page').then((m) => m.AddonModGlossaryEntryPage),
      },
      pages: { 'entry/new': editPage, 'entry/:entrySlug/edit': editPage },
    }),
    provideAppInitializer(() => {
      CoreContentLinksDelegate.registerHandler(AddonModGlossaryEntryLinkHandler);
      CoreContentLinksDelegate.registerHandler(AddonModGlossaryEditLinkHandler);
      CoreTagAreaDelegate.registerHandler(AddonModGlossaryTagAreaHandler);
    }),
  ],
})
export class AddonModGlossaryModule {}
