import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreUrlProvider } from './url';

/** `CoreUrl` under the names that scripts of site plug-ins call. The app itself uses `CoreUrl`. */
@Injectable({ providedIn: 'root' })
export class CoreUrlUtilsProvider extends CoreUrlProvider {
  /** The address without its protocol and "www.". */
  removeProtocolAndWWW(url: string): string {
    return this.removeUrlParts(url, ['protocol', 'www']);
  }

  /** The address without parameters and fragment. */
  removeUrlParams(url: string): string {
    return this.removeUrlParts(url, ['query', 'fragment']);
  }

  /** The protocol or scheme without "://", or nothing. */
  getUrlScheme(url: string): string | undefined {
    return this.getUrlProtocol(url);
  }
}

export const CoreUrlUtils = makeSingleton(CoreUrlUtilsProvider);
