import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { type CoreDisplayHandler, CoreDisplayHandlersDelegate } from './display-handlers-delegate';

interface Entry {
  icon?: string;
  /** The key of a text. */
  title: string;
  class?: string;
  priority?: number;
}

/** A preference that has a page of its own. */
export interface CoreSettingsPageData extends Entry {
  /** The page's path inside the site preferences. */
  page: string;
  params?: Record<string, unknown>;
}

/** A preference that is a switch. */
export interface CoreSettingsToggleData extends Entry {
  toggleChecked: boolean;
  toggle(checked: boolean): Promise<void>;
}

export type CoreSettingsDisplayData = CoreSettingsPageData | CoreSettingsToggleData;

export type CoreSettingsHandler = CoreDisplayHandler<CoreSettingsDisplayData>;

/** What people can set for their account on a site. */
@Injectable({ providedIn: 'root' })
export class CoreSettingsDelegateService extends CoreDisplayHandlersDelegate<CoreSettingsDisplayData> {
  constructor() {
    super('CoreSettingsDelegate');
  }

  /** The preferences of the current site as they are now, highest priority first. */
  getHandlers(): CoreSettingsDisplayData[] {
    return this.collectDisplayData(this.getEnabledHandlers());
  }
}

export const CoreSettingsDelegate = makeSingleton(CoreSettingsDelegateService);
