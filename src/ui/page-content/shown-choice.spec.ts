import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreShownChoice } from './shown-choice';

it('names what is on its way, and what shows when that can’t be read', async () => {
  const content = signal<{ group?: number }>({});
  const show = (group?: number) => content.set({ group });
  const group = new CoreShownChoice(
    () => content().group,
    () => 1,
  );
  const fail = async () => {};
  expect(group.value()).toBe(1);

  // There is nothing yet: another try reads what people have chosen.
  await group.choose(2, fail);
  expect(group.value()).toBe(2);
  show(2);

  const slow = Promise.withResolvers<void>();
  const former = group.choose(3, () => slow.promise);
  expect(group.value()).toBe(3);
  // The former one is read again meanwhile.
  show(2);
  expect(group.value()).toBe(3);
  const newest = group.choose(4, async () => {
    slow.resolve();
    await former;
    expect(group.value()).toBe(4);
  });
  await newest;
  expect(group.value()).toBe(2);

  await group.choose(3, async () => show(3));
  expect(group.value()).toBe(3);
  // The site no longer shows it. Another try reads it again.
  show();
  expect(group.value()).toBe(3);
});

@Component({
  template: `<input [value]="group.value()" (change)="choose($any($event.target).value)" />`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class Groups {
  readonly group = new CoreShownChoice(() => 'Reef');
  choose = (group: string) => this.group.choose(group, async () => false);
}

it('has the list go back, too, when the failure is known at once', async () => {
  const fixture = TestBed.createComponent(Groups);
  fixture.autoDetectChanges();
  const list: HTMLInputElement = fixture.nativeElement.querySelector('input');
  list.value = 'Shore';
  list.dispatchEvent(new Event('change'));
  expect(list.value).toBe('Shore');
  await vi.waitFor(() => expect(list.value).toBe('Reef'));
});
