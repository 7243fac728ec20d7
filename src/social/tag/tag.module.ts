import { NgModule } from '@angular/core';

import { type CoreFollowedLink, provideLink } from '@/services/delegates/link';
import { provideMenuPage } from '@/services/delegates/menu-page';

const PAGE = 'tag';
const FEATURE = 'CoreMainMenuDelegate_CoreTag';

/** What carries a tag. Without a tag, the site shows the search there. */
function openIndex({ params, id, show }: CoreFollowedLink): Promise<boolean> {
  const tag = { tagId: id('id'), tagName: params['tag'] };

  return show(tag.tagId || tag.tagName ? `${PAGE}/index` : `${PAGE}/search`, {
    ...tag,
    collectionId: id('tc'),
    areaId: id('ta'),
    fromContextId: id('from'),
    contextId: id('ctx'),
    recursive: params['rec'] !== '0',
  });
}

/** Tags: what belongs together on the site. */
@NgModule({
  providers: [
    provideMenuPage({
      name: 'CoreTag',
      page: PAGE,
      icon: 'fas-tags',
      title: 'core.tag.tags',
      priority: 300,
      class: 'core-tag-search-handler',
      needs: 'core_tag_get_tagindex_per_area',
      isEnabled: (site) => !site.isFeatureDisabled('NoDelegate_CoreTag'),
      routes: () => import('./tag-lazy.module').then((m) => m.CoreTagLazyModule),
    }),
    provideLink({
      name: 'CoreTagIndexLinkHandler',
      pattern: /\/tag\/index\.php/,
      feature: FEATURE,
      open: openIndex,
    }),
    provideLink({
      name: 'CoreTagSearchLinkHandler',
      pattern: /\/tag\/search\.php/,
      feature: FEATURE,
      open: ({ params, id, show }) =>
        show(`${PAGE}/search`, { collectionId: id('tc'), query: params['query'] }),
    }),
  ],
})
export class CoreTagModule {}
