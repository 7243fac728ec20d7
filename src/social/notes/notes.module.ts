import { NgModule } from '@angular/core';

import { backToCourse } from '@/services/course/back-to-course';
import { provideCourseTab } from '@/services/delegates/course-tab';
import { providePeriodicWork } from '@/services/delegates/cron/provide-periodic-work';
import { provideLink } from '@/services/delegates/link';
import { hasCourseOption } from '@/services/delegates/site-needs';
import { CoreUserDelegateContext } from '@/services/delegates/user-delegate';
import { provideUserEntry } from '@/services/delegates/user-entry';
import { providePages } from '@/services/navigation/feature-pages';
import { CoreNavigator } from '@/services/navigation/navigator';

const PAGE = 'notes';

const entry = {
  name: 'AddonNotes',
  title: 'addon.notes.notes',
  priority: 200,
  needs: 'core_notes_get_course_notes',
  courseOption: 'notes',
};

const component = () => import('./list/list-page').then((m) => m.AddonNotesListPage);

/** What those who teach write down about the people in their courses. */
@NgModule({
  providers: [
    providePages({ [PAGE]: component }, backToCourse),
    provideCourseTab({ ...entry, page: PAGE, component }),
    provideUserEntry({
      ...entry,
      icon: 'fas-receipt',
      contexts: [CoreUserDelegateContext.COURSE],
      isEnabledFor: ({ isOwn }) => !isOwn,
      open: ({ user, courseId }) =>
        CoreNavigator.navigateToSitePath(PAGE, { params: { courseId, userId: user.id } }),
    }),
    provideLink({
      name: 'AddonNotesLinkHandler',
      pattern: /\/notes\/index\.php.*[?&]course=\d+/,
      needs: entry.needs,
      isEnabled: ({ id, siteId }) => hasCourseOption(id('course'), entry.courseOption, siteId),
      open: ({ id, show }) => show(PAGE, { courseId: id('course'), userId: id('user') }),
    }),
    providePeriodicWork({
      name: 'AddonNotesSyncCronHandler',
      execute: async (siteId, force) =>
        (await import('./notes-sync')).AddonNotesSync.syncAllNotes(siteId, force),
    }),
  ],
})
export class AddonNotesModule {}
