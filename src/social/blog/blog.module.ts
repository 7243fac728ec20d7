import { NgModule } from '@angular/core';

import { provideCourseTab } from '@/services/delegates/course-tab';
import { providePeriodicWork } from '@/services/delegates/cron/provide-periodic-work';
import { type CoreFollowedLink, provideLink } from '@/services/delegates/link';
import { provideMenuPage } from '@/services/delegates/menu-page';
import { provideModuleEntry } from '@/services/delegates/module-entry';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { CoreNavigator } from '@/services/navigation/navigator';
import type { CoreSite } from '@/services/sites/site';
import { provideTagArea } from '@/social/tag/provide-tag-area';

const PAGE = 'blog';
const FEATURE = 'CoreMainMenuDelegate_AddonBlog';

const entry = {
  name: 'AddonBlog',
  icon: 'far-newspaper',
  needs: 'core_blog_get_entries',
  isEnabled: (site: CoreSite) => site.canUseAdvancedFeature('blog'),
};

const openEntries = ({ id, show }: CoreFollowedLink) =>
  show(PAGE, {
    userId: id('userid'),
    courseId: id('courseid'),
    cmId: id('modid'),
    entryId: id('entryid'),
    groupId: id('groupid'),
    tagId: id('tagid'),
  });

/** What people write for all on their site to read. */
@NgModule({
  providers: [
    provideMenuPage({
      ...entry,
      page: PAGE,
      title: 'addon.blog.blog',
      priority: 350,
      component: () => import('./list/index-page').then((m) => m.AddonBlogIndexPage),
      pages: { 'edit/:id': () => import('./edit/edit-page').then((m) => m.AddonBlogEditEntryPage) },
    }),
    provideUserEntry({
      ...entry,
      title: 'addon.blog.blogentries',
      priority: 300,
      open: ({ user }) => CoreNavigator.navigateToSitePath(PAGE, { params: { userId: user.id } }),
    }),
    provideCourseTab({
      ...entry,
      page: PAGE,
      title: 'addon.blog.blogentries',
      priority: 100,
      courseOption: 'blogs',
      getData: ({ id: courseId }) => ({
        open: () => CoreNavigator.navigateToSitePath(PAGE, { params: { courseId } }),
      }),
    }),
    provideModuleEntry({
      ...entry,
      title: 'addon.blog.blog',
      open: ({ id: cmId, courseId }) =>
        CoreNavigator.navigateToSitePath(PAGE, { params: { cmId, courseId } }),
    }),
    provideLink({
      name: 'AddonBlogIndexLinkHandler',
      pattern: /\/blog\/index\.php/,
      feature: FEATURE,
      needs: entry.needs,
      open: openEntries,
    }),
    provideLink({
      name: 'AddonBlogEditLinkHandler',
      pattern: /\/blog\/edit\.php.*[?&]action=(add|edit)/,
      feature: FEATURE,
      needs: entry.needs,
      isEnabled: ({ id, params }) => params['action'] === 'add' || !!id('entryid'),
      open: ({ id, show }) =>
        show(`${PAGE}/edit/${id('entryid') ?? 0}`, { courseId: id('courseid'), cmId: id('modid') }),
    }),
    provideTagArea({ name: 'AddonBlogTagAreaHandler', type: 'core/post' }),
    providePeriodicWork({
      name: 'AddonBlogSyncCronHandler',
      execute: async (siteId, force) => {
        const { AddonBlogSync } = await import('./blog-sync');
        await AddonBlogSync.syncEntriesForSite(siteId, force);
      },
    }),
  ],
})
export class AddonBlogModule {}
