import { TestBed } from '@angular/core/testing';

import { CoreCourse } from '@/services/course/course';
import { TestAccounts } from '@/testing/accounts';
import { makeModule, makeSection } from '@/testing/courses';
import { CoreCourseModuleNavigationComponent } from './module-navigation';

it('names the next activity at once, and anew where that has expired, as after a change of the language', async () => {
  TestBed.overrideComponent(CoreCourseModuleNavigationComponent, {
    set: { template: '', imports: [] },
  });
  const accounts = new TestAccounts();
  await accounts.signIn('https://school.example');
  const contents = (name: string) => [makeSection(21, [makeModule(7), makeModule(8, { name })])];
  const { promise: later, resolve: answer } = Promise.withResolvers<void>();
  const read = vi
    .fn()
    .mockResolvedValueOnce(contents('Tides'))
    .mockReturnValue(later.then(() => contents('Pasang surut')));
  accounts.sites.answers.core_course_get_contents = read;
  const expectNext = async (name: string, open = openActivity()) => {
    await vi.waitFor(() => expect(open['next']?.name).toBe(name));

    return open;
  };

  await expectNext('Tides');
  await expectNext('Tides');
  expect(read).toHaveBeenCalledOnce();

  await CoreCourse.invalidateSections(2);
  accounts.sites.isOffline = true;
  await expectNext('Tides');
  accounts.sites.isOffline = false;
  const navigation = await expectNext('Tides');
  answer();
  await expectNext('Pasang surut', navigation);
});

function openActivity() {
  const { componentRef, componentInstance } = TestBed.createComponent(
    CoreCourseModuleNavigationComponent,
  );
  componentRef.setInput('courseId', 2);
  componentRef.setInput('currentModuleId', 7);
  componentRef.changeDetectorRef.detectChanges();

  return componentInstance;
}
