import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormControl, ReactiveFormsModule, Validators } from '@angular/forms';

import { CoreModals } from '@/services/dialogs/modals';
import { CoreComboboxComponent } from './combobox';
import { CoreInputErrorsComponent, type CoreInputErrorMessages } from './input-errors';
import { CoreMarkRequiredComponent } from './mark-required';

// No pictures here: the icons would look for them.
Object.assign(window, { Ionicons: { map: { get: () => 'data:image/svg+xml;utf8,<svg></svg>' } } });

@Component({
  template: `
    <core-combobox
      interface="modal"
      listboxId="durations"
      [formControl]="duration"
      [modalOptions]="modal"
      (onChange)="chosen.push($event)"
    />
    <b core-mark-required>{{ name }}</b>
    <core-input-errors [control]="email" [errorMessages]="messages" [errorText]="siteError" />
  `,
  imports: [
    CoreComboboxComponent,
    CoreInputErrorsComponent,
    CoreMarkRequiredComponent,
    ReactiveFormsModule,
  ],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class TestForm {
  name = 'E-mail';
  duration = new FormControl('1 hour');
  modal = { component: TestForm };
  chosen: unknown[] = [];
  email = new FormControl('', [
    Validators.required,
    Validators.email,
    Validators.pattern('.*school'),
  ]);
  messages?: CoreInputErrorMessages;
  siteError?: string;
}

function create() {
  const fixture = TestBed.createComponent(TestForm);
  fixture.detectChanges();
  const update = (changes: Partial<TestForm> = {}) => {
    Object.assign(fixture.componentInstance, changes);
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };

  return { form: fixture.componentInstance, page: fixture.nativeElement as HTMLElement, update };
}

it('chooses from a modal, one at a time', async () => {
  const { form, page, update } = create();
  const answers = [Promise.withResolvers<unknown>(), Promise.withResolvers<unknown>()];
  const open = vi.spyOn(CoreModals, 'openModal');
  answers.forEach(({ promise }) => open.mockReturnValueOnce(promise));
  const button = page.querySelector('button')!;
  expect(button.textContent).toContain('1 hour');

  button.click();
  button.click();
  update();
  expect(open.mock.calls).toEqual([[{ component: TestForm, id: 'durations' }]]);
  expect([
    button.ariaExpanded ?? button.getAttribute('aria-expanded'),
    form.duration.touched,
  ]).toEqual(['true', true]);
  answers[0].resolve('2 hours');
  await answers[0].promise;
  expect([form.duration.value, form.chosen]).toEqual(['2 hours', ['2 hours']]);

  await Promise.resolve();
  button.click();
  answers[1].resolve(undefined);
  await answers[1].promise;
  expect([form.duration.value, form.chosen]).toEqual(['2 hours', ['2 hours']]);
});

it('tells one error at a time, once the field was changed', () => {
  const { form, page, update } = create();
  const errors = page.querySelector('core-input-errors')!;
  const type = (value: string) => {
    form.email.setValue(value);
    form.email.markAsDirty();
    update();
    return errors.textContent.trim();
  };
  expect(errors.classList).not.toContain('has-errors');
  expect(type('')).toBe('core.required');
  expect(type('siti')).toBe('core.login.invalidemail');
  expect(type('siti@home')).toBe('');
  update({
    messages: {
      pattern: { '^.*school$': 'core.login.invalidurl' },
      required: 'core.login.invaliddate',
    },
  });
  expect(type('siti@home')).toBe('core.login.invalidurl');
  expect(type('')).toBe('core.login.invaliddate');

  update({ siteError: 'Unknown address' });
  expect(type('')).toBe('core.login.invaliddate');
  expect(type('siti@school')).toBe('Unknown address');
  expect(errors.classList).toContain('has-errors');
});

it('marks labels of fields that have to be filled in', () => {
  const label = create().page.querySelector('b')!;
  expect(label.getAttribute('aria-label')).toBe('E-mail. core.required');
  expect(label.querySelector('ion-icon')!.getAttribute('aria-label')).toBe('core.required');
});
