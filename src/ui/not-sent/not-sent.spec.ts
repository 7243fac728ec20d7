/*
 * Follows the shown text key before, during and after a sending that the test holds open with a
 * promise of its own.
 */
import { TestBed } from '@angular/core/testing';

import { CoreSites } from '@/services/sites/sites';
import { whileSending } from '@/services/sync/being-sent';
import { CoreNotSentComponent } from './not-sent';

it('says of what waits that it is being sent, as long as that takes', async () => {
  const fixture = TestBed.createComponent(CoreNotSentComponent);
  const getText = () => {
    fixture.detectChanges();
    return fixture.nativeElement.textContent.trim();
  };
  const { promise, resolve } = Promise.withResolvers<void>();
  expect(getText()).toBe('core.notsent');
  // No input changes here: with `of` unset, the text can only turn through
  // `isWaitingWorkBeingSent()`.
  const sending = whileSending(CoreSites.getCurrentSiteId(), () => promise);
  expect(getText()).toBe('core.beingsent');
  resolve();
  await sending;
  expect(getText()).toBe('core.notsent');
});
