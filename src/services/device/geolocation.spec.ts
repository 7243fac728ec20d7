/*
 * Plays the conversation between `CoreGeolocation` and the platform with a scripted plugin. Each
 * question about the permission or the location takes the next answer from `statuses` or `isOn`,
 * so a row of the table describes a whole run. Coming back to the app resolves at once, and the
 * position is fixed unless a test replaces it.
 */
import { TestBed } from '@angular/core/testing';

import { DevicePosition } from '@/platform/device-position';
import { CoreNativePlugins, type LocationAuthorization } from '@/platform/native-plugins';
import { CorePlatform } from '@/platform/platform';
import { CoreApp } from '@/services/navigation/app';
import { CoreGeolocation } from './geolocation';

describe('CoreGeolocation', () => {
  const coords = { latitude: -6.2, longitude: 106.8 } as GeolocationCoordinates;
  let statuses: LocationAuthorization[];
  let isOn: boolean[];
  const diagnostic = {
    getLocationAuthorizationStatus: vi.fn(async () => statuses.shift()!),
    requestLocationAuthorization: vi.fn(async () => 'granted' as const),
    isLocationEnabled: vi.fn(async () => isOn.shift()!),
    switchToLocationSettings: vi.fn(),
    switchToSettings: vi.fn(),
  };

  beforeEach(() => {
    // The plugin's mocks are shared by all rows; without this, their calls would add up.
    vi.clearAllMocks();
    TestBed.resetTestingModule();
    vi.spyOn(console, 'log').mockReturnValue();
    vi.spyOn(CoreApp, 'waitForResume').mockResolvedValue();
    vi.spyOn(CoreNativePlugins, 'plugin').mockReturnValue(diagnostic as never);
    vi.spyOn(DevicePosition, 'get').mockResolvedValue({ coords } as GeolocationPosition);
  });

  // After the name come the statuses, whether the location is on, whether it is iOS, the result,
  // and how often the app asks and opens the settings. In "turned on", the first false opens the
  // settings and the true after the return lets the run go on. On iOS a single false is enough, as
  // no settings are opened.
  it.each<[string, LocationAuthorization[], boolean[], boolean, unknown, number, number]>([
    ['asks once', ['not_requested', 'granted'], [true], false, coords, 1, 0],
    ['refused now', ['not_requested', 'denied_once'], [], false, 'PERMISSION_DENIED', 1, 0],
    ['refused for good', ['denied'], [], false, 'PERMISSION_DENIED', 0, 0],
    ['turned on', ['granted_in_use'], [false, true], false, coords, 0, 1],
    ['stays off', ['granted'], [false, false], false, 'LOCATION_NOT_ENABLED', 0, 1],
    ['off, on iOS', ['granted'], [false], true, 'LOCATION_NOT_ENABLED', 0, 0],
  ])('%s', async (_, authorization, location, isIOS, result, requests, settings) => {
    statuses = authorization;
    isOn = location;
    vi.spyOn(CorePlatform, 'isIOS').mockReturnValue(isIOS);

    // Turns a failure into its reason, so that one comparison serves both kinds of rows.
    const answer = await CoreGeolocation.getCoordinates().catch(({ reason }) => reason);
    expect(answer).toEqual(result);
    expect(diagnostic.requestLocationAuthorization).toHaveBeenCalledTimes(requests);
    expect(diagnostic.switchToLocationSettings).toHaveBeenCalledTimes(settings);
  });

  it('asks a browser at once, and tells its refusal from other failures', async () => {
    // Without the plugin, both preparing steps return early and the position is requested
    // directly.
    vi.spyOn(CoreNativePlugins, 'plugin').mockReturnValue(undefined as never);
    expect(await CoreGeolocation.canRequest()).toBe(false);
    expect(await CoreGeolocation.getCoordinates()).toBe(coords);

    vi.spyOn(DevicePosition, 'get').mockRejectedValue({ code: 1, PERMISSION_DENIED: 1 });
    await expect(CoreGeolocation.getCoordinates()).rejects.toMatchObject({
      reason: 'PERMISSION_DENIED',
    });
    // Code 3 differs from the error's own `PERMISSION_DENIED` of 1, so the same object must come
    // through unwrapped.
    const timeout = { code: 3, PERMISSION_DENIED: 1 };
    vi.spyOn(DevicePosition, 'get').mockRejectedValue(timeout);
    await expect(CoreGeolocation.getCoordinates()).rejects.toBe(timeout);
  });
});
