import { ApplicationRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreEvents } from '@/services/events/events';
import { TestAccounts } from '@/testing/accounts';
import { CoreCourseModuleComponent } from './module-item';

async function show(module: Partial<CoreCourseModuleData>) {
  await new TestAccounts().signIn('https://school.example', { release: '4.5' });
  const fixture = TestBed.createComponent(CoreCourseModuleComponent);
  const shown = {
    id: 7,
    course: 2,
    name: 'Talk',
    modname: 'forum',
    url: 'https://school.example/mod/forum/view.php?id=7',
    indent: 0,
    handlerData: { title: 'Talk' },
    ...module,
  } as CoreCourseModuleData;
  fixture.componentRef.setInput('module', shown);
  fixture.componentRef.setInput('showCompletionConditions', true);
  TestBed.inject(ApplicationRef).attachView(fixture.componentRef.hostView);
  const look = async () => {
    TestBed.inject(ApplicationRef).tick();
    await fixture.whenStable();

    return fixture.nativeElement as HTMLElement;
  };
  await look();

  return { module: shown, look };
}

it('shows what a handler changes later in its record', async () => {
  const { module, look } = await show({});
  module.handlerData!.extraBadge = '3 new posts';
  expect((await look()).textContent).toContain('3 new posts');

  module.handlerData!.button = { icon: 'fas-file', label: 'Open it', action: () => undefined };
  expect((await look()).querySelector('[aria-label="Open it"]')).toBeTruthy();
  module.handlerData!.button.hidden = true;
  expect((await look()).querySelector('[aria-label="Open it"]')).toBeNull();
});

it('follows a mark that is made elsewhere, also in the same record', async () => {
  const completiondata = {
    cmid: 7,
    courseId: 2,
    state: 0,
    istrackeduser: true,
    isautomatic: false,
    details: [],
  } as unknown as NonNullable<CoreCourseModuleData['completiondata']>;
  const { look } = await show({ completiondata });
  expect((await look()).querySelector('.is-done')).toBeNull();

  for (const state of [1, 0, 1]) {
    completiondata.state = state;
    CoreEvents.trigger(CoreEvents.MANUAL_COMPLETION_CHANGED, { completion: completiondata });
    expect(!!(await look()).querySelector('.is-done')).toBe(!!state);
  }
});

it.each([
  ['opens for a tap below its name', 'https://school.example/mod/forum/view.php?id=7', 1],
  ['opens nothing where it is a text without a page of its own', '', 0],
])('%s', async (_, url, times) => {
  const action = vi.fn();
  const { look } = await show({
    url,
    handlerData: { title: 'Talk', extraBadge: '3 new posts', action },
  });
  (await look()).querySelector<HTMLElement>('.extra')!.click();
  expect(action).toHaveBeenCalledTimes(times);
});
