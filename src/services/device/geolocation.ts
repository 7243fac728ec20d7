import { Injectable } from '@angular/core';
import { take } from 'rxjs';

import { DevicePosition } from '@/platform/device-position';
import { CoreNativePlugins } from '@/platform/native-plugins';
import { CorePlatform } from '@/platform/platform';
import { makeSingleton } from '@/platform/singleton';
import { CoreError, CoreSilentError } from '@/services/errors/errors';
import { CoreApp } from '@/services/navigation/app';
import { CoreLogger } from '@/services/util/logger';
import { CoreUtils } from '@/services/util/utils';

export enum CoreGeolocationErrorReason {
  /** The person has refused, now or for good. */
  PERMISSION_DENIED = 'PERMISSION_DENIED',
  LOCATION_NOT_ENABLED = 'LOCATION_NOT_ENABLED',
}

export class CoreGeolocationError extends CoreError {
  constructor(readonly reason: CoreGeolocationErrorReason) {
    super();
  }
}

const POSITION_TIMEOUT = 30_000;
const SETTINGS_TIMEOUT = 30_000;
/** How long the app may need to come back from the question of the platform. */
const REQUEST_TIMEOUT = 500;

/**
 * Where the device is. It asks for the permission, and has people turn on the location where the platform lets it. Who
 * calls it shows the failures.
 */
@Injectable({ providedIn: 'root' })
export class CoreGeolocationProvider {
  private readonly logger = CoreLogger.getInstance('CoreGeolocationProvider');

  async getCoordinates(): Promise<GeolocationCoordinates> {
    try {
      this.logger.log('Getting coordinates.');
      await this.authorizeLocation();
      await this.enableLocation();
      this.logger.log('Getting coordinates: authorized and enabled.');
      const { coords } = await DevicePosition.get({
        enableHighAccuracy: true,
        timeout: POSITION_TIMEOUT,
      });
      this.logger.log('Coordinates retrieved');

      return coords;
    } catch (error) {
      this.logger.log('Error getting coordinates.', error);
      throw isRefusal(error)
        ? new CoreGeolocationError(CoreGeolocationErrorReason.PERMISSION_DENIED)
        : error;
    }
  }

  /** Resolves when the app may know the location; asks for it once. */
  async authorizeLocation(): Promise<void> {
    await this.authorize(false);
  }

  /** Resolves when the device knows its location. */
  async enableLocation(): Promise<void> {
    const diagnostic = CoreNativePlugins.plugin('diagnostic');
    if (!diagnostic || (await diagnostic.isLocationEnabled())) {
      return;
    }
    if (!CorePlatform.isIOS()) {
      diagnostic.switchToLocationSettings();
      await CoreApp.waitForResume(SETTINGS_TIMEOUT);
      if (await diagnostic.isLocationEnabled()) {
        return;
      }
    }
    throw new CoreGeolocationError(CoreGeolocationErrorReason.LOCATION_NOT_ENABLED);
  }

  /** Whether the platform tells if the app may know the location. */
  async canRequest(): Promise<boolean> {
    const diagnostic = CoreNativePlugins.plugin('diagnostic');

    return !!diagnostic && CoreUtils.promiseWorks(diagnostic.getLocationAuthorizationStatus());
  }

  /** Shows the platform's question. */
  async requestLocationAuthorization(): Promise<void> {
    const request = CoreNativePlugins.plugin('diagnostic')?.requestLocationAuthorization();
    if (!CorePlatform.isIOS()) {
      await request;
      return;
    }
    // There, the question never answers once somebody has left the app.
    const { promise, reject } = Promise.withResolvers<never>();
    const leaving = CorePlatform.pause
      .pipe(take(1))
      .subscribe(() => reject(new CoreSilentError('The app was left during the question')));
    try {
      await Promise.race([request, promise]);
    } finally {
      leaving.unsubscribe();
    }
  }

  private async authorize(wasAsked: boolean): Promise<void> {
    const diagnostic = CoreNativePlugins.plugin('diagnostic');
    if (!diagnostic) {
      return;
    }
    const status = await diagnostic.getLocationAuthorizationStatus();
    this.logger.log(`Authorize location: status ${status}`);
    if (status === 'granted' || status === 'granted_in_use') {
      return;
    }
    const canAsk = status === 'not_requested' || status === 'denied_once';
    if (!canAsk || wasAsked) {
      throw new CoreGeolocationError(CoreGeolocationErrorReason.PERMISSION_DENIED);
    }
    this.logger.log('Request location authorization.');
    await this.requestLocationAuthorization();
    this.logger.log('Location authorization granted.');
    await CoreApp.waitForResume(REQUEST_TIMEOUT);
    await this.authorize(true);
  }
}

export const CoreGeolocation = makeSingleton(CoreGeolocationProvider);

/** The platform's own error. */
const isRefusal = (error: unknown): boolean => {
  const { code, PERMISSION_DENIED } = (error ?? {}) as Partial<GeolocationPositionError>;

  return code !== undefined && code === PERMISSION_DENIED;
};
