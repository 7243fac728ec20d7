import { TestBed } from '@angular/core/testing';

import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreWait } from '@/services/util/wait';
import { TestAccounts } from '@/testing/accounts';
import { CoreCourseModuleSummaryComponent } from './module-summary';

it('shows what a slow site tells late, and asks it once', async () => {
  TestBed.overrideComponent(CoreCourseModuleSummaryComponent, {
    set: { template: '', imports: [] },
  });
  const accounts = new TestAccounts();
  let asked = 0;
  Object.assign(accounts.sites.answers, {
    core_grades_get_module_grades: async () => {
      asked++;
      await CoreWait.wait(5000);
      return [{ itemname: 'Tides', grade: '7' }];
    },
  });
  await accounts.signIn('https://school.example', { functions: ['core_grades_get_module_grades'] });
  vi.useFakeTimers({ shouldAdvanceTime: true });
  const fixture = TestBed.createComponent(CoreCourseModuleSummaryComponent);
  const module = { id: 7, course: 2, name: 'Talk', modname: 'forum' } as CoreCourseModuleData;
  Object.assign(fixture.componentInstance, { moduleId: 7, module, courseId: 2 });
  fixture.detectChanges();
  await vi.advanceTimersByTimeAsync(60_000);
  expect(fixture.componentInstance['summary'].value()?.grades).toHaveLength(1);
  expect(asked).toBe(1);
});
