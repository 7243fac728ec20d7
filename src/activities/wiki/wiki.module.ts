import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import { provideTagArea } from '@/social/tag/provide-tag-area';

const links = () => import('./wiki-links');

@NgModule({
  providers: [
    provideActivity({
      modName: 'wiki',
      features: {
        ...ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_MOD_PURPOSE]: 'collaboration',
      },
      main: () => import('./index/wiki-index').then((m) => m.AddonModWikiIndexComponent),
      service: () => import('./wiki-service').then((m) => m.AddonModWiki),
      sync: () => import('./wiki-sync').then((m) => m.AddonModWikiSync),
      updatesNames: /^configuration$|^.*files$|^pages$/,
      pages: {
        'page/:hash': () => import('./index/index-page').then((m) => m.AddonModWikiIndexPage),
        edit: () => import('./edit/edit-page').then((m) => m.AddonModWikiEditPage),
      },
      links: [
        {
          name: 'AddonModWikiPageOrMapLinkHandler',
          pattern: /\/mod\/wiki\/(view|map)\.php.*[?&]pageid=\d+/,
          // Of the maps, the app shows that of all pages.
          isEnabled: ({ url, params: { id, option = '5' } }) =>
            url.includes('/mod/wiki/map.php') ? option === '5' : !id,
          open: async (link) => (await links()).openPage(link),
        },
        {
          name: 'AddonModWikiEditLinkHandler',
          pattern: /\/mod\/wiki\/edit\.php.*[?&]pageid=\d+/,
          open: async (link) => (await links()).openEditor(link),
        },
        {
          name: 'AddonModWikiCreateLinkHandler',
          pattern: /\/mod\/wiki\/create\.php.*[?&](swid|wid)=\d+/,
          open: async (link) => (await links()).openNewPage(link),
        },
      ],
    }),
    provideTagArea({ name: 'AddonModWikiTagAreaHandler', type: 'mod_wiki/wiki_pages' }),
  ],
})
export class AddonModWikiModule {}
