import { InjectionToken } from '@angular/core';

/** Something that a page of a package has handed over for good. */
export interface CorePackageSave<Target = unknown> {
  siteId: string;
  /** What the feature has named when it showed the package. */
  target: Target;
  /** Packages are written by strangers: this may be anything. */
  value: unknown;
  /** Grows with each save for the same target. In milliseconds, as the device told them. */
  time: number;
}

/** How a feature stores what the pages of its packages save. */
export interface CorePackageKeeper<Target = never> {
  /** Unique in the app: "mod_scorm". It never changes. */
  kind: string;
  /**
   * Loads what stores it on this device. That drops what makes no sense, and fails only when the device can't store it: it
   * is then asked again.
   */
  load(): Promise<(save: CorePackageSave<Target>) => Promise<void>>;
}

/** Each feature adds its own. All modules wait for this file, so it stays small. */
export const CORE_PACKAGE_KEEPERS = new InjectionToken<CorePackageKeeper[]>('CORE_PACKAGE_KEEPERS');
