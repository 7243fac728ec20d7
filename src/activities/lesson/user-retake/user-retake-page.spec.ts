import { TestBed } from '@angular/core/testing';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreNavigator } from '@/services/navigation/navigator';
import { CoreSitesReadingStrategy } from '@/services/sites/read-options';
import { CoreSites } from '@/services/sites/sites';
import type {
  AddonModLessonLessonData,
  AddonModLessonRetakesOverview,
  AddonModLessonUserRetake,
} from '../lesson.contract';
import { AddonModLesson } from '../lesson-service';
import { AddonModLessonUserRetakePage } from './user-retake-page';

it('shows the last attempt, though this device knows only those before it at first', async () => {
  TestBed.overrideComponent(AddonModLessonUserRetakePage, { set: { template: '', imports: [] } });
  vi.spyOn(CoreSites, 'getCurrentSiteId').mockReturnValue('mine');
  vi.spyOn(CoreNavigator, 'getRouteNumberParam').mockImplementation((name) =>
    name === 'userId' ? 20 : undefined,
  );
  vi.spyOn(AddonModLesson, 'getLesson').mockResolvedValue({} as AddonModLessonLessonData);
  vi.spyOn(AddonModLesson, 'getRetakesOverview').mockImplementation(async (_, __, options) => {
    const isStored = options?.readingStrategy === CoreSitesReadingStrategy.CACHE_FIRST;
    const attempts = (isStored ? [0] : [0, 1]).map((number) => ({ try: number, timestart: 0 }));
    return { students: [{ id: 20, attempts }] } as unknown as AddonModLessonRetakesOverview;
  });
  const getUserRetake = vi.spyOn(AddonModLesson, 'getUserRetake').mockResolvedValue({
    answerpages: [],
  } as unknown as AddonModLessonUserRetake);

  const fixture = TestBed.createComponent(AddonModLessonUserRetakePage);
  fixture.autoDetectChanges();
  const page = fixture.componentInstance;
  await vi.waitFor(() => expect(page.content.reads()).toBe(2));
  expect(page.content.value()?.number).toBe(1);

  // Another one that can't be read leaves this one chosen.
  vi.spyOn(CoreDomUtils, 'showErrorModal').mockResolvedValue(undefined);
  getUserRetake.mockRejectedValue(new Error('It is gone'));
  const choosing = page.changeRetake(0);
  expect(page.chosenNumber()).toBe(0);
  await choosing;
  expect(page.chosenNumber()).toBe(1);
});
