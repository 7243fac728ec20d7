import { NgZone } from '@angular/core';

import { CoreNetwork } from './network';

describe('CoreNetwork', () => {
  it('tells changes inside the update zone, when the new state can be read', () => {
    const online = vi.spyOn(navigator, 'onLine', 'get');
    const states: unknown[] = [];
    const subscription = CoreNetwork.onChange().subscribe(() =>
      states.push([CoreNetwork.isOnline(), NgZone.isInAngularZone()]),
    );

    online.mockReturnValue(false);
    window.dispatchEvent(new Event('offline'));
    online.mockReturnValue(true);
    window.dispatchEvent(new Event('online'));
    subscription.unsubscribe();
    window.dispatchEvent(new Event('offline'));

    expect(states).toEqual([
      [false, true],
      [true, true],
    ]);
  });

  it('tells nothing of a connection that only gets a little faster or slower', () => {
    const connection = Object.assign(new EventTarget(), { type: 'wifi' });
    vi.stubGlobal('navigator', { onLine: true, connection });
    const told = vi.fn();
    const subscription = CoreNetwork.onChange().subscribe(told);
    for (const type of ['wifi', 'wifi', 'wifi', 'cellular', 'cellular']) {
      Object.assign(connection, { type }).dispatchEvent(new Event('change'));
    }
    subscription.unsubscribe();
    vi.unstubAllGlobals();

    expect(told).toHaveBeenCalledTimes(2);
  });

  it.each([
    [undefined, { isLimited: false, isWifi: false }],
    [
      { type: 'wifi', effectiveType: '4g' },
      { isLimited: false, isWifi: true },
    ],
    [
      { type: 'wifi', saveData: true },
      { isLimited: true, isWifi: true },
    ],
    [
      { type: 'cellular', effectiveType: '4g' },
      { isLimited: true, isWifi: false },
    ],
    [{ effectiveType: 'slow-2g' }, { isLimited: true, isWifi: false }],
  ])('knows from %o whether downloads should wait', (facts, expected) => {
    const connection = facts && Object.assign(new EventTarget(), facts);
    vi.stubGlobal('navigator', { onLine: true, connection });

    expect({
      isLimited: CoreNetwork.isNetworkAccessLimited(),
      isWifi: CoreNetwork.isWifi(),
    }).toEqual(expected);
    vi.unstubAllGlobals();
  });
});
