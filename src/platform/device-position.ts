import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

/** Where the device is. A browser asks for the permission by itself. */
@Injectable({ providedIn: 'root' })
export class DevicePositionProvider {
  /** Fails with the platform's error, whose `code` tells a refusal from a timeout. */
  get(options?: PositionOptions): Promise<GeolocationPosition> {
    return new Promise((resolve, reject) =>
      navigator.geolocation.getCurrentPosition(resolve, reject, options),
    );
  }
}

export const DevicePosition = makeSingleton(DevicePositionProvider);
