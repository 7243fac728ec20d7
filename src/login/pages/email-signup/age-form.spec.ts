import { TestBed } from '@angular/core/testing';

import { CoreLoginAgeFormComponent } from './age-form';

// No pictures here: the icons would look for them.
Object.assign(window, { Ionicons: { map: { get: () => 'data:image/svg+xml;utf8,<svg></svg>' } } });

it('The form for age and country marks both as required', () => {
  const fixture = TestBed.createComponent(CoreLoginAgeFormComponent);
  fixture.componentRef.setInput('siteUrl', 'https://school.example');
  fixture.componentRef.setInput('countries', []);
  fixture.detectChanges();

  const form: HTMLElement = fixture.nativeElement;
  expect(form.querySelectorAll('ion-input[required], select[required]')).toHaveLength(2);
});
