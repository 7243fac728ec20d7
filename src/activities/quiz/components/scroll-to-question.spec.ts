import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreDom } from '@/services/util/dom';
import { scrollToQuestion } from './scroll-to-question';

@Component({
  template: `<div id="addon-mod_quiz-question-2"><h2 tabindex="-1">Question 2</h2></div>
    <input />`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class Page {}

it('leaves people where they are once they write, however late the formulas come', async () => {
  const scroll = vi.spyOn(CoreDom, 'scrollToElement').mockReturnValue(true);
  const page: HTMLElement = TestBed.createComponent(Page).nativeElement;
  const field = page.querySelector('input')!;
  const scrolling = scrollToQuestion(page, 2);
  field.focus();
  field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  await scrolling;
  expect(document.activeElement).toBe(field);
  expect(scroll).not.toHaveBeenCalled();

  const scrollingOn = scrollToQuestion(page, 2);
  field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab', bubbles: true }));
  await scrollingOn;
  expect(document.activeElement?.textContent).toBe('Question 2');
});
