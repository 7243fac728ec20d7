import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { TestAccounts } from '@/testing/accounts';
import { CoreMainMenu } from '../main-menu';
import { CoreMainMenuUserButtonComponent } from './user-button';

@Component({
  template: '<core-user-menu-button />',
  imports: [CoreMainMenuUserButtonComponent],
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class TestPage {}

afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

it('comes and goes as a phone is turned', async () => {
  const accounts = new TestAccounts();
  await accounts.signIn('https://school.example');
  Object.assign(accounts.navigator, { canGoBack: () => false });
  // It would show a tour.
  vi.stubGlobal(
    'IntersectionObserver',
    vi.fn(function () {
      return { observe: () => {}, disconnect: () => {} };
    }),
  );
  const placement = vi.spyOn(CoreMainMenu, 'tabsPlacement', 'get').mockReturnValue('side');
  const fixture = TestBed.createComponent(TestPage);
  const isShown = () => {
    window.dispatchEvent(new Event('resize'));
    fixture.detectChanges();
    return !!fixture.nativeElement.querySelector('button');
  };
  expect(isShown()).toBe(false);
  placement.mockReturnValue('bottom');
  expect(isShown()).toBe(true);
});
