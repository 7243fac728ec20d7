import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CorePlatform } from '@/platform/platform';
import { CoreScreenOrientation } from '@/platform/screen';
import { CoreEvents } from '@/services/events/events';
import { CoreIframeComponent } from './iframe';

@Component({
  selector: 'test-player',
  template: '<core-iframe autoFullscreenOnRotate src="https://school.example/" />',
  imports: [CoreIframeComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class TestPlayer {}

@Component({
  template: '<div class="ion-page"><test-player /></div>',
  imports: [TestPlayer],
  changeDetection: ChangeDetectionStrategy.Eager,
})
class TestPage {}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('fills the screen when the phone is turned, and shows a slow page, whatever stands around it', () => {
  vi.useFakeTimers();
  vi.spyOn(CorePlatform, 'isMobile').mockReturnValue(true);
  const fixture = TestBed.createComponent(TestPage);
  fixture.detectChanges();
  const frame = (fixture.nativeElement as HTMLElement).querySelector('core-iframe')!;
  const turn = (orientation: CoreScreenOrientation) => {
    CoreEvents.trigger(CoreEvents.ORIENTATION_CHANGE, { orientation });
    fixture.detectChanges();
    return frame.classList.contains('is-full-screen');
  };
  expect(turn(CoreScreenOrientation.LANDSCAPE)).toBe(true);
  expect(turn(CoreScreenOrientation.PORTRAIT)).toBe(false);

  expect(frame.querySelector('core-loading')).not.toBeNull();
  vi.advanceTimersByTime(CoreIframeComponent.loadingTimeout);
  fixture.detectChanges();
  expect(frame.querySelector('core-loading')).toBeNull();
});
