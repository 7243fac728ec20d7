/*
 * Checks for which answers of a stubbed `navigator` the component shows its text: among these
 * cases, only where `standalone` is false and storage isn't persisted.
 */
import { TestBed } from '@angular/core/testing';

import { CoreKeptUntilComponent } from './kept-until';

describe('CoreKeptUntilComponent', () => {
  afterEach(() => vi.unstubAllGlobals());

  // `undefined` is a case apart from `false`: the first and last rows both have storage that isn't
  // persisted, and differ in `standalone` alone.
  for (const [where, standalone, isPersisted, isShown] of [
    ['in the browser of an iPhone', false, false, true],
    ['where the browser has agreed to keep everything', false, true, false],
    ['on the home screen', true, false, false],
    ['in a browser that deletes nothing after a week', undefined, false, false],
  ] as const) {
    it(`${isShown ? 'says' : 'says nothing'} ${where}`, async () => {
      const storage = { persisted: async () => isPersisted };
      vi.stubGlobal('navigator', { standalone, storage, language: 'en', languages: ['en'] });
      const fixture = TestBed.createComponent(CoreKeptUntilComponent);
      // The browser has answered by then.
      await new Promise((resolve) => setTimeout(resolve));
      fixture.detectChanges();

      expect(!!fixture.nativeElement.textContent.trim()).toBe(isShown);
    });
  }
});
