import { NgModule } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';

import type { CoreCourseRecord } from '@/services/course/course.contract';
import { CORE_FEATURES } from '@/services/features/features';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { provideCourseTab } from './course-tab';
import { CoreCourseOptionsDelegate } from './courses/course-options-delegate';
import { provideLink } from './link';
import { CoreContentLinksHelper } from './links/links-helper';
import { CoreMainMenuDelegate } from './main-menu-delegate';
import { provideMenuPage } from './menu-page';
import { CoreUserDelegate, CoreUserDelegateContext } from './user-delegate';
import { provideUserEntry } from './user-entry';

const SCHOOL = 'https://school.example';
const NEEDS = 'core_notes_get_course_notes';
const { COURSE, SITE } = CoreUserDelegateContext;

const notes = { name: 'Notes', title: 'notes', priority: 100, needs: NEEDS };

@NgModule({
  providers: [
    provideMenuPage({ ...notes, page: 'notes', icon: 'fas-receipt' }),
    provideCourseTab({ ...notes, page: 'notes', courseOption: 'notes' }),
    provideUserEntry({
      ...notes,
      contexts: [COURSE],
      courseOption: 'notes',
      isOwnOnly: true,
      open: () => {},
    }),
    provideLink({
      name: 'NotesLinkHandler',
      pattern: /\/notes\/index\.php/,
      feature: 'CoreMainMenuDelegate_Notes',
      needs: NEEDS,
      isEnabled: ({ id }) => !!id('course'),
      open: ({ id, show }) => show('notes', { courseId: id('course') }),
    }),
  ],
})
class NotesModule {}

describe('A feature that is announced in data', () => {
  let accounts: TestAccounts;

  beforeEach(() => {
    accounts = new TestAccounts();
    accounts.sites.answers.core_course_get_user_navigation_options = ({ courseids }) =>
      courseids.map((id) => ({ courseid: id, options: { notes: id === 2 } }));
    TestBed.configureTestingModule({
      providers: [{ provide: CORE_FEATURES, useValue: async () => NotesModule }],
    });
  });

  const getMenu = async () => {
    await CoreMainMenuDelegate.ready();
    return firstValueFrom(CoreMainMenuDelegate.getHandlersObservable());
  };
  const getTabs = (id: number, isGuest = false) =>
    CoreCourseOptionsDelegate.getHandlersToDisplay({ id } as CoreCourseRecord, false, isGuest);
  const getEntries = async (id: number, context: CoreUserDelegateContext, courseId?: number) => {
    const entries = CoreUserDelegate.getProfileHandlersFor(
      { id, fullname: 'Ani' },
      context,
      courseId,
    );
    let last: unknown[] = [];
    const subscription = entries.subscribe((shown) => (last = shown));
    await vi.waitFor(() =>
      expect(CoreUserDelegate.areHandlersLoaded(id, context, courseId)).toBe(true),
    );
    subscription.unsubscribe();
    return last.length;
  };
  const open = (page: string) => CoreContentLinksHelper.handleLink(`${SCHOOL}/notes/${page}`);

  it('shows where the site, the course and the person have it', async () => {
    await accounts.signIn(SCHOOL, { userid: 5, functions: [NEEDS] });

    expect(await getMenu()).toMatchObject([{ page: 'notes', priority: 100 }]);
    expect(await getTabs(2)).toMatchObject([{ name: 'Notes', data: { page: 'notes' } }]);
    expect([await getTabs(3), await getTabs(2, true)]).toEqual([[], []]);
    expect(await getEntries(5, COURSE, 2)).toBe(1);
    expect(await getEntries(5, COURSE, 3)).toBe(0);
    expect(await getEntries(6, COURSE, 2)).toBe(0);
    expect(await getEntries(5, SITE)).toBe(0);
  });

  it('opens its links with the account that they are for', async () => {
    const siteId = await accounts.signIn(SCHOOL, { functions: [NEEDS] });
    await accounts.signIn('https://college.example');

    expect(await open('index.php?course=2/../3')).toBe(false);
    expect(await open('index.php?course=2')).toBe(true);
    expect(accounts.navigator.navigateToSitePath).toHaveBeenCalledExactlyOnceWith('notes', {
      siteId,
      params: { courseId: 2 },
    });
  });

  it('is missing on sites that lack its function or switch it off, with its links', async () => {
    await accounts.signIn(SCHOOL, { functions: [] });
    expect([await getMenu(), await getTabs(2), await open('index.php?course=2')]).toEqual([
      [],
      [],
      false,
    ]);

    await CoreSites.deleteSite(CoreSites.getCurrentSiteId());
    const disabledFeatures = 'CoreMainMenuDelegate_Notes';
    await accounts.signIn(SCHOOL, { functions: [NEEDS], disabledFeatures });
    expect([await getMenu(), await open('index.php?course=2')]).toEqual([[], false]);
  });
});
