import { ChangeDetectionStrategy, Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreDomUtils } from '@/services/dialogs/dom-utils';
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
  showsDraft: signal(true),
  switch: vi.fn(),
  forgetDraft: vi.fn(),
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

it('asks before a draft goes that could be taken for the one in the form', async () => {
  editor.other.set({ kind: 'draft', input: { text: 'Eels' }, time: 0 });
  const ask = vi.spyOn(CoreDomUtils, 'showDeleteConfirm').mockRejectedValue(new Error('Cancelled'));
  const fixture = TestBed.createComponent(TestPage);
  fixture.detectChanges();
  const [, button] = (fixture.nativeElement as HTMLElement).querySelectorAll('ion-button');
  button.click();
  await vi.waitFor(() => expect(ask).toHaveBeenCalled());
  await fixture.whenStable();
  expect(editor.forgetDraft).not.toHaveBeenCalled();

  editor.showsDraft.set(false);
  button.click();
  expect(editor.forgetDraft).toHaveBeenCalledOnce();
});
