import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { type CoreDisplayHandler, CoreDisplayHandlersDelegate } from './display-handlers-delegate';

/** A tab of the main menu or of the home screen. Handlers change `badge` and `loading` in place. */
export interface CoreMainMenuDisplayData {
  icon: string;
  /** The key of a text. */
  title: string;
  /** The route of the tab, which is the handler's `PAGE_NAME`. */
  page: string;
  pageParams?: Record<string, unknown>;
  class?: string;
  showBadge?: boolean;
  /** A count, with "+" when there are more. */
  badge?: string;
  /** The key of what screen readers say, with the badge as `$a`. */
  badgeA11yText?: string;
  /** Until the first count has come. */
  loading?: boolean;
  /** Never a tab of its own, always in the list behind "more". */
  onlyInMore?: boolean;
  /** In place of the handler's. */
  priority?: number;
}

export interface CoreMainMenuHandler extends CoreDisplayHandler<CoreMainMenuDisplayData> {
  /** For the handler's own module, at start: follows what changes the badge. */
  initialize?(): void;
}

/** The tabs of the main menu. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuDelegateService extends CoreDisplayHandlersDelegate<
  CoreMainMenuDisplayData,
  CoreMainMenuHandler
> {
  constructor() {
    super('CoreMainMenuDelegate');
  }
}

export const CoreMainMenuDelegate = makeSingleton(CoreMainMenuDelegateService);

/** The tabs of the home screen. */
@Injectable({ providedIn: 'root' })
export class CoreMainMenuHomeDelegateService extends CoreDisplayHandlersDelegate<
  CoreMainMenuDisplayData,
  CoreMainMenuHandler
> {
  constructor() {
    super('CoreMainMenuHomeDelegate');
  }
}

export const CoreMainMenuHomeDelegate = makeSingleton(CoreMainMenuHomeDelegateService);
