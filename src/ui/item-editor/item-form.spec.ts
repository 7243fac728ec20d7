import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreItemFormComponent } from './item-form';

// No pictures here: the icons would look for them.
Object.assign(window, { Ionicons: { map: { get: () => 'data:image/svg+xml;utf8,<svg></svg>' } } });

const told = Promise.withResolvers<void>();
const editor = {
  ...{
    id: signal('7'),
    state: signal('editing'),
    problem: signal(null),
    isReadOnly: signal(false),
  },
  isAwaited: signal(true),
  input: signal({ text: 'Crabs' }),
  other: signal({ kind: 'original', input: { text: '' }, time: 0 }),
  look: () => told.promise.then(() => editor.isAwaited.set(false)),
  switch: vi.fn(),
};

@Component({
  template: '<form [core-item-editor]="editor"></form>',
  imports: [CoreItemFormComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class TestPage {
  protected readonly editor = editor as never;
}

it('keeps a draft in sight until a slow site has told what is there, and while somebody goes on with it', async () => {
  const fixture = TestBed.createComponent(TestPage);
  fixture.detectChanges();
  const button = (fixture.nativeElement as HTMLElement).querySelector('ion-button')!;
  button.click();
  editor.input.set({ text: 'Crabs and more' });
  told.resolve();
  await vi.waitFor(() => expect(editor.isAwaited()).toBe(false));
  await fixture.whenStable();
  expect(editor.switch).not.toHaveBeenCalled();

  button.click();
  expect(editor.switch).toHaveBeenCalledOnce();
});
