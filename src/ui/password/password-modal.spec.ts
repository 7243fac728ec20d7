import { TestBed } from '@angular/core/testing';

import { UiModalsProvider } from '@/services/dialogs/ui-overlays';
import { CorePasswordModalComponent, type CorePasswordModalResult } from './password-modal';

const refusal = new Error('The site refuses');

describe('CorePasswordModalComponent', () => {
  it.each<
    [what: string, answer: Partial<CorePasswordModalResult> | undefined, closedWith: unknown]
  >([
    ['the password when nobody checks it', undefined, { password: 'x' }],
    ['a good password', { validated: true }, { password: 'x', validated: true }],
    ['an answer that says nothing about it', {}, { password: 'x' }],
    ['an error that is no text', { validated: false, error: refusal }, refusal],
    ['nothing yet when there is a text to show', { validated: false, error: 'core.no' }, undefined],
    ['nothing yet when the password is wrong', { validated: false }, undefined],
  ])('closes with %s', async (_, answer, closedWith) => {
    const dismiss = vi.fn(async () => true);
    TestBed.overrideProvider(UiModalsProvider, { useValue: { dismiss } });
    TestBed.overrideComponent(CorePasswordModalComponent, {
      set: { template: '<form #form></form>', templateUrl: undefined, imports: [] },
    });
    const { componentInstance: modal } = TestBed.createComponent(CorePasswordModalComponent);
    modal.validator = answer && (async (password) => ({ password, ...answer }));
    modal.password = 'x';
    await modal.submitPassword(new Event('submit'));

    expect(dismiss.mock.calls).toEqual(closedWith ? [[closedWith]] : []);
    expect(modal.error).toBe(closedWith ? undefined : answer?.error);
  });
});
