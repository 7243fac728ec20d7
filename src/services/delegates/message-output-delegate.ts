import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreDelegate, type CoreDelegateHandler } from './delegate';

/** The page with the settings of one way in which notifications reach people. */
export interface AddonMessageOutputHandlerData {
  priority: number;
  /** The key of a text. */
  label: string;
  icon: string;
  /** The page's path in the site. */
  page: string;
  pageParams?: Record<string, unknown>;
}

export interface AddonMessageOutputHandler extends CoreDelegateHandler {
  /** The site's name for the way, such as "email". */
  processorName: string;
  getDisplayData(processor: { name: string }): AddonMessageOutputHandlerData;
}

/** The ways in which notifications reach people, as far as the app can set them up. */
@Injectable({ providedIn: 'root' })
export class AddonMessageOutputDelegateService extends CoreDelegate<AddonMessageOutputHandler> {
  constructor() {
    super('AddonMessageOutputDelegate', 'processorName');
  }

  getDisplayData(processor: { name: string }): AddonMessageOutputHandlerData | undefined {
    return this.getHandler(processor.name)?.getDisplayData(processor);
  }
}

export const AddonMessageOutputDelegate = makeSingleton(AddonMessageOutputDelegateService);
