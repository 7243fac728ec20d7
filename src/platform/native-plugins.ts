import { Injectable } from '@angular/core';

import { makeSingleton } from './singleton';

/** Whether the app may know where the device is. */
export type LocationAuthorization =
  'granted' | 'granted_in_use' | 'denied_once' | 'not_requested' | 'denied' | 'restricted';

/** What native apps offer beside the web's own interfaces. */
export interface CoreNativePluginTypes {
  /** Permissions and switches of the device. */
  diagnostic: {
    getLocationAuthorizationStatus(): Promise<LocationAuthorization>;
    requestLocationAuthorization(): Promise<LocationAuthorization>;
    isLocationEnabled(): Promise<boolean>;
    switchToLocationSettings(): void;
    switchToSettings(): void;
  };
  /** What the shell and the device call themselves. */
  device: {
    shellVersion: string;
    platform: string;
    osVersion: string;
    model: string;
    uuid: string;
  };
  /** The text with which the app's store page was opened. */
  installReferrer: { getReferrer(): Promise<{ referrer?: string }> };
  /** Web views treat pages in frames otherwise than browsers do. */
  frames: {
    /** Whether people have to allow cookies in frames, in the device's settings. */
    needsCookiePermission(): boolean;
    shareCookies(url: string): Promise<void>;
    installScripts(target: Window): void;
  };
  /** Counts what people do, where the maker of the app wants that. */
  push: {
    logEvent(name: string, data: Record<string, unknown>, isPush: boolean): Promise<void>;
    enableAnalytics(enabled: boolean): Promise<void>;
  };
  /** The line with the time and the battery. */
  statusBar: { hide(): void; show(): void };
}

/** Leads to the plug-ins of a native shell. A browser has none; callers skip the step that needs one. */
@Injectable({ providedIn: 'root' })
export class CoreNativePluginsProvider {
  /** The plug-in of that name, or nothing where the platform has none. */
  plugin<Name extends keyof CoreNativePluginTypes>(
    name: Name,
  ): CoreNativePluginTypes[Name] | undefined;
  plugin(): undefined {
    return undefined;
  }
}

export const CoreNativePlugins = makeSingleton(CoreNativePluginsProvider);
