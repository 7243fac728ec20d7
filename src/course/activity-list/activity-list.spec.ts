import { ElementRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import type { CoreCourseModuleData, CoreCourseSectionData } from '@/services/course/course-data';
import { CoreConstants } from '@/services/constants';
import { CoreCourseModuleDelegate } from '@/services/delegates/courses/course-module-delegate';
import { TestAccounts } from '@/testing/accounts';
import { keepActivitiesOfType } from './activities-of-type';
import { CoreCourseListModTypePage } from './activity-list-page';

let id = 0;

const module = (modname: string, changes: Partial<CoreCourseModuleData> = {}) =>
  ({ id: ++id, modname, url: 'x', visibleoncoursepage: 1, ...changes }) as CoreCourseModuleData;

const section = (
  contents: CoreCourseSectionData['contents'],
  changes: Partial<CoreCourseSectionData> = {},
) => ({ id: ++id, uservisible: true, contents, ...changes }) as CoreCourseSectionData;

beforeEach(async () => {
  const element = new ElementRef(document.createElement('div'));
  TestBed.configureTestingModule({ providers: [{ provide: ElementRef, useValue: element }] });
  const accounts = new TestAccounts();
  Object.assign(accounts.navigator, { getRouteParam: () => undefined });
  await accounts.signIn('https://school.example');
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('keeps the activities of a type that can be opened, with the sections around them', () => {
  const forums = [module('forum'), module('forum')];
  const inner = section([module('page'), forums[1]]);
  const kept = keepActivitiesOfType(
    [
      section([forums[0], module('quiz'), inner]),
      section([module('forum', { uservisible: false }), module('forum', { url: undefined })]),
      section([module('forum', { visibleoncoursepage: 0 }), section([module('page')])]),
      section([module('forum')], { uservisible: false }),
      section([module('forum')], { hiddenbynumsections: 1 }),
    ],
    'forum',
  );

  expect(kept.map(({ contents }) => contents)).toEqual([[forums[0], inner]]);
  expect(inner.contents).toEqual([forums[1]]);
});

it('counts as resources what its handler says', () => {
  vi.spyOn(CoreCourseModuleDelegate, 'supportsFeature').mockImplementation(
    (modname, _, other) =>
      (modname === 'page' ? CoreConstants.MOD_ARCHETYPE_RESOURCE : other) as never,
  );
  const page = module('page');
  const [kept] = keepActivitiesOfType([section([page, module('forum')])], 'resources');
  expect(kept.contents).toEqual([page]);
});

it.each([
  [
    [3, 4, 5, 1],
    [3, 4],
  ],
  [Array(12).fill(1), [10, 12]],
  [[25], [1]],
])(
  'shows sections of %j activities in steps up to section %j',
  (sizes: number[], steps: number[]) => {
    const page = TestBed.runInInjectionContext(() => new CoreCourseListModTypePage());
    page.sections = sizes.map((size) =>
      section(Array.from({ length: size }, () => module('page'))),
    );

    const shown = steps.map(() => {
      page.showMoreActivities();
      return page.shownSections.length;
    });
    expect(shown).toEqual(steps);
  },
);
