import { ChangeDetectionStrategy, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { CoreError } from '@/services/errors/errors';
import { CoreCoursePageLoad } from './page-load';

const read = vi.fn();

@Component({
  template: `{{ errorMessage ?? content() }}`,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
class TestPage extends CoreCoursePageLoad<string> {
  protected fetchContent = read;
  protected invalidateContent = vi.fn();
}

it('tries again by itself when the connection or somebody returns, until there is something to show', async () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get');
  const connect = async (isConnected: boolean) => {
    isOnline.mockReturnValue(isConnected);
    window.dispatchEvent(new Event(isConnected ? 'online' : 'offline'));
    await fixture.whenStable();
  };
  const failure = new CoreError('No connection');
  read.mockRejectedValueOnce(failure).mockRejectedValueOnce(failure).mockResolvedValue('Badges');
  const fixture = TestBed.createComponent(TestPage);
  const text = async () => {
    await fixture.whenStable();
    return fixture.nativeElement.textContent;
  };
  await connect(false);
  fixture.autoDetectChanges();
  await vi.waitFor(async () => expect(await text()).toBe('No connection'));

  // Nothing tells of a weak connection that has become a good one.
  const comeBack = () =>
    ['ionViewDidLeave', 'ionViewDidEnter'].forEach((name) =>
      fixture.nativeElement.dispatchEvent(new Event(name)),
    );
  comeBack();
  expect(read).toHaveBeenCalledTimes(2);
  await vi.waitFor(async () => expect(await text()).toBe('No connection'));

  await connect(true);
  await vi.waitFor(async () => expect(await text()).toBe('Badges'));
  await connect(false);
  await connect(true);
  comeBack();
  expect(read).toHaveBeenCalledTimes(3);
});
