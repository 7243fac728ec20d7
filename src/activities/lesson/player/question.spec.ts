import { TestBed } from '@angular/core/testing';

import { TestAccounts } from '@/testing/accounts';
import type { OpenRetake, ShownPage } from './open-retake';
import { AddonModLessonQuestionComponent } from './question';

it('says at once that there is no answer, however silent the site is', async () => {
  TestBed.overrideComponent(AddonModLessonQuestionComponent, {
    set: { template: '', imports: [] },
  });
  const accounts = new TestAccounts();
  Object.assign(accounts.sites.answers, {
    core_course_get_module_by_instance: () => ({ id: 50 }),
    mod_lesson_get_lesson: () => new Promise(() => {}),
  });
  await accounts.signIn('https://school.example');
  const fixture = TestBed.createComponent(AddonModLessonQuestionComponent);
  const retake = { number: 0, lesson: () => ({ id: 5 }), answer: async () => false };
  const inputs = {
    ...{ component: 'mod_lesson', cmId: 50, retake: retake as unknown as OpenRetake },
    shown: { page: { id: 2, type: 'multichoice' } } as ShownPage,
  };
  Object.entries(inputs).forEach(([name, value]) => fixture.componentRef.setInput(name, value));
  fixture.detectChanges();
  expect(await fixture.componentInstance.send()).toBe(false);
});
