/*
 * Checks where the bar's arrows lead and what progress it shows, by clicking the rendered buttons
 * and collecting what `action` emits.
 */
import { TestBed } from '@angular/core/testing';

import { CoreNavigationBarComponent } from './navigation-bar';

/**
 * Numbers start at 0, so `chapters(2, 3)` makes the third of five current and locks the fourth:
 * previous gives 1, next passes over 3 and gives 4.
 */
const chapters = (current: number, ...locked: number[]) =>
  [0, 1, 2, 3, 4].map((item) => ({
    item,
    title: `Chapter ${item}`,
    current: item === current,
    enabled: !locked.includes(item),
  }));

it.each([
  ['skips what is locked', chapters(2, 3), '3 / 5', [1, 4]],
  ['ends where all that follows is locked', chapters(2, 3, 4), '3 / 5', [1, undefined]],
  ['begins at the first', chapters(0), '1 / 5', [undefined, 1]],
  ['leads to the first when none is shown', chapters(-1), undefined, [undefined, 0]],
  ['shows nothing for a single item', chapters(0).slice(0, 1), undefined, []],
])('%s', async (_, items, progress, targets) => {
  const fixture = TestBed.createComponent(CoreNavigationBarComponent<number>);
  const element: HTMLElement = fixture.nativeElement;
  const chosen: number[] = [];
  fixture.componentInstance.action.subscribe((item) => chosen.push(item));
  fixture.componentRef.setInput('items', items);
  fixture.detectChanges();

  expect(element.querySelector('.core-progress-text')?.textContent).toBe(progress);
  const reached = [...element.querySelectorAll('ion-button')].map((button) => {
    // Emptied before each click, so that a button that emits nothing gives undefined and not the
    // target of the one before.
    chosen.length = 0;
    button.click();
    return chosen[0];
  });
  expect(reached).toEqual(targets);
});
