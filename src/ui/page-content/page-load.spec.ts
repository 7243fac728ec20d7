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

it('tries again by itself when the connection returns, until there is something to show', async () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get');
  const connect = async (isConnected: boolean) => {
    isOnline.mockReturnValue(isConnected);
    window.dispatchEvent(new Event(isConnected ? 'online' : 'offline'));
    await fixture.whenStable();
  };
  read.mockRejectedValueOnce(new CoreError('No connection')).mockResolvedValue('Badges');
  const fixture = TestBed.createComponent(TestPage);
  const text = async () => {
    await fixture.whenStable();
    return fixture.nativeElement.textContent;
  };
  await connect(false);
  fixture.autoDetectChanges();
  await vi.waitFor(async () => expect(await text()).toBe('No connection'));

  await connect(true);
  await vi.waitFor(async () => expect(await text()).toBe('Badges'));
  await connect(false);
  await connect(true);
  expect(read).toHaveBeenCalledTimes(2);
});
