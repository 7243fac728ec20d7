import { NgModule } from '@angular/core';

import { CoreActivityHandler } from '@/course/module/activity-kind';
import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import type { CoreFollowedLink } from '@/services/delegates/link';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { provideTagArea } from '@/social/tag/provide-tag-area';

/** Shows glossaries in their course, and opens them. */
export class AddonModGlossaryModuleHandlerService extends CoreActivityHandler {}

/** Opens links to glossaries, but leaves those to a part or an entry of one to others. */
class GlossaryLinkHandler extends CoreContentLinksModuleIndexHandler {
  override async isEnabled(
    _siteId: string,
    _url: string,
    { hook, eid }: Record<string, string>,
  ): Promise<boolean> {
    return !hook && !eid;
  }
}

const editPage = () => import('./edit/edit-page').then((m) => m.AddonModGlossaryEditPage);
const links = () => import('./glossary-links');

/** The entry to which a link leads; nothing when it leads to the glossary itself. */
const entryOf = ({ id, params }: CoreFollowedLink) =>
  id(params['mode'] === 'entry' ? 'hook' : 'eid');

@NgModule({
  providers: [
    provideActivity({
      modName: 'glossary',
      handler: AddonModGlossaryModuleHandlerService,
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_GROUPS]: false,
        [CoreConstants.FEATURE_GROUPINGS]: false,
        [CoreConstants.FEATURE_RATE]: true,
        [CoreConstants.FEATURE_PLAGIARISM]: true,
        [CoreConstants.FEATURE_MOD_PURPOSE]: 'collaboration',
      },
      main: () => import('./index/glossary-index').then((m) => m.AddonModGlossaryIndexComponent),
      service: () => import('./glossary-service').then((m) => m.AddonModGlossary),
      sync: () => import('./glossary-sync').then((m) => m.AddonModGlossarySync),
      items: {
        'entry/new': editPage,
        'entry/:slug/edit': editPage,
        'entry/:slug': () => import('./entry/entry-page').then((m) => m.AddonModGlossaryEntryPage),
      },
      indexLinkHandler: new GlossaryLinkHandler('AddonModGlossary', 'glossary', 'g'),
      links: [
        {
          name: 'AddonModGlossaryEditLinkHandler',
          pattern: /\/mod\/glossary\/edit\.php.*([&?](cmid)=\d+)/,
          isEnabled: ({ id }) => !!id('cmid'),
          open: async (link) => (await links()).openNewEntry(link),
        },
        {
          name: 'AddonModGlossaryEntryLinkHandler',
          pattern: /\/mod\/glossary\/(showentry|view)\.php.*([&?](eid|hook)=\d+)/,
          isEnabled: (link) => !!entryOf(link),
          open: async (link) => (await links()).openEntry(entryOf(link)!, link),
        },
      ],
    }),
    provideTagArea({
      name: 'AddonModGlossaryTagAreaHandler',
      type: 'mod_glossary/glossary_entries',
    }),
  ],
})
export class AddonModGlossaryModule {}
