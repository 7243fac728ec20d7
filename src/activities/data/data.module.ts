import { NgModule } from '@angular/core';

import { provideActivity } from '@/course/module/provide-activity';
import { CoreConstants } from '@/services/constants';
import { GRADED_ACTIVITY_FEATURES } from '@/services/delegates/courses/activity-features';
import type { CoreFollowedLink } from '@/services/delegates/link';
import { idFrom } from '@/services/delegates/links/link-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import { provideTagArea } from '@/social/tag/provide-tag-area';

/** Only links that name the database itself do, and not its module. */
const leadsToEntry = (params: CoreFollowedLink['params']) =>
  !!idFrom(params, 'd') && (params['mode'] === 'single' || 'rid' in params);

/** Opens links to databases, but leaves those to an entry of one to others. */
class DataLinkHandler extends CoreContentLinksModuleIndexHandler {
  override async isEnabled(
    _siteId: string,
    _url: string,
    params: Record<string, string>,
  ): Promise<boolean> {
    return !leadsToEntry(params);
  }

  protected override getPageParams(_url: string, { group }: Record<string, string>) {
    return { group };
  }
}

const editPage = () => import('./edit/edit-page').then((m) => m.AddonModDataEditPage);

@NgModule({
  providers: [
    provideActivity({
      modName: 'data',
      features: {
        ...GRADED_ACTIVITY_FEATURES,
        [CoreConstants.FEATURE_RATE]: true,
        [CoreConstants.FEATURE_PLAGIARISM]: true,
        [CoreConstants.FEATURE_MOD_PURPOSE]: 'collaboration',
      },
      main: () => import('./index/data-index').then((m) => m.AddonModDataIndexComponent),
      service: () => import('./data-service').then((m) => m.AddonModData),
      sync: () => import('./data-sync').then((m) => m.AddonModDataSync),
      items: {
        edit: editPage,
        'edit/:entryId': editPage,
        ':entryId': () => import('./entry/entry-page').then((m) => m.AddonModDataEntryPage),
      },
      indexLinkHandler: new DataLinkHandler('AddonModData', 'data', 'd'),
      links: [
        {
          name: 'AddonModDataShowLinkHandler',
          pattern: /\/mod\/data\/view\.php.*[?&]d=\d+/,
          isEnabled: ({ params }) => leadsToEntry(params),
          open: async (link) => (await import('./data-links')).openEntry(link),
        },
      ],
    }),
    provideTagArea({ name: 'AddonModDataTagAreaHandler', type: 'mod_data/data_records' }),
  ],
})
export class AddonModDataModule {}
