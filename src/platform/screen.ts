import { Injectable } from '@angular/core';
import { Observable, distinctUntilChanged, fromEvent, map, skip, startWith } from 'rxjs';

import { makeSingleton } from './singleton';
import { inUiZone } from './ui-zone';

export enum CoreScreenOrientation {
  LANDSCAPE = 'landscape',
  PORTRAIT = 'portrait',
}

export enum CoreScreenLayout {
  MOBILE = 'mobile',
  TABLET = 'tablet',
}

/** From this width on, a list stands beside its item. */
const TABLET_WINDOW_WIDTH = 768;
/** Phones stay below this on their short side. So turning a phone doesn't change the layout under the user's hands. */
const TABLET_SCREEN_SIDE = 600;

/** The layout of the screen: a phone's or a tablet's. Wide windows of computers have the tablet's. */
@Injectable({ providedIn: 'root' })
export class CoreScreenService {
  /** Emits the new layout when it changes between phone and tablet. */
  readonly layoutObservable = this.changesOf(() => this.layout);
  /** Emits the new orientation when the device is turned. */
  readonly orientationObservable = this.changesOf(() => this.orientation);

  get layout(): CoreScreenLayout {
    const isTablet =
      window.innerWidth >= TABLET_WINDOW_WIDTH &&
      Math.min(screen.width, screen.height) >= TABLET_SCREEN_SIDE;

    return isTablet ? CoreScreenLayout.TABLET : CoreScreenLayout.MOBILE;
  }

  get isTablet(): boolean {
    return this.layout === CoreScreenLayout.TABLET;
  }

  get isMobile(): boolean {
    return this.layout === CoreScreenLayout.MOBILE;
  }

  /** The device's own orientation where it is known: an open keyboard can make the window of a phone wider than high. */
  get orientation(): CoreScreenOrientation {
    const isLandscape =
      screen.orientation?.type.startsWith('landscape') ?? window.innerWidth > window.innerHeight;

    return isLandscape ? CoreScreenOrientation.LANDSCAPE : CoreScreenOrientation.PORTRAIT;
  }

  get isLandscape(): boolean {
    return this.orientation === CoreScreenOrientation.LANDSCAPE;
  }

  private changesOf<Value>(read: () => Value): Observable<Value> {
    return fromEvent(window, 'resize').pipe(
      startWith(undefined),
      map(read),
      distinctUntilChanged(),
      skip(1),
      inUiZone,
    );
  }
}

export const CoreScreen = makeSingleton(CoreScreenService);
