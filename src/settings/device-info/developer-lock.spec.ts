import { CoreConfig } from '@/services/config/config';
import { type CoreBuildInfo, CoreConstants } from '@/services/constants';
import { CoreToasts } from '@/services/dialogs/toasts';
import { DeveloperLock } from './developer-lock';

it('opens by quick taps, and is always open in builds for development', async () => {
  vi.spyOn(CoreConfig, 'get').mockResolvedValue(0);
  vi.spyOn(CoreToasts, 'show').mockResolvedValue(undefined as never);
  const store = vi.spyOn(CoreConfig, 'set').mockResolvedValue();

  for (const isDevelopment of [false, true]) {
    CoreConstants.BUILD = { isDevelopment } as CoreBuildInfo;
    const lock = new DeveloperLock();
    await lock.read();
    expect(lock.isOpen).toBe(isDevelopment);
    for (let taps = 0; taps < 5; taps++) {
      await lock.tap();
    }
    expect(lock.isOpen).toBe(true);
  }
  expect(store).toHaveBeenCalledOnce();
});
