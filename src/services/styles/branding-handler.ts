import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import { CoreSites } from '@/services/sites/sites';
import { CoreText } from '@/services/text/text';
import type { CoreSiteBranding } from './branding.contract';
import { type CoreStyleHandler, CoreStyles } from './styles';

/** Shows the colours and the style sheet that a site has chosen. */
@Injectable({ providedIn: 'root' })
export class ZelmarBasicBrandingHandlerService implements CoreStyleHandler {
  readonly name = 'basicbranding';
  readonly priority = 900;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  async getStyle(siteId: string, config?: CoreSitePublicConfigRecord): Promise<string> {
    const branding =
      siteId === CoreStyles.TMP_SITE_ID
        ? config?.tool_mobile_branding
        : CoreText.parseJSON<CoreSiteBranding>(
            (await CoreSites.getSite(siteId)).getStoredConfig('tool_mobile_branding'),
          );

    if (!branding) {
      return '';
    }
    // Most sites do without.
    const { buildStyle } = await import('./branding-style');

    return buildStyle(branding);
  }
}

export const ZelmarBasicBrandingHandler = makeSingleton(ZelmarBasicBrandingHandlerService);
