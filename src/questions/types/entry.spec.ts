import { CUSTOM_ELEMENTS_SCHEMA } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreQuestionTextComponent } from '../question-text';
import { CoreQuestionEntryComponent } from './entry';

it.each([
  ['iphone', 'text'],
  ['android', 'decimal'],
])('offers a keyboard with a minus for numbers: %s', (platform, keyboard) => {
  Object.assign(window, { Ionic: { platforms: [platform] } });
  TestBed.overrideComponent(CoreQuestionEntryComponent, {
    remove: { imports: [CoreQuestionTextComponent] },
    add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  const fixture = TestBed.createComponent(CoreQuestionEntryComponent);
  const html =
    '<div class="question-answer"><input type="text" name="a" inputmode="decimal"></div>';
  fixture.componentRef.setInput('question', { slot: 1, html });
  fixture.detectChanges();

  expect(fixture.nativeElement.querySelector('input').getAttribute('inputmode')).toBe(keyboard);
});
