import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreLoadings } from '@/services/dialogs/loadings';
import { CoreSites } from '@/services/sites/sites';

@Injectable({ providedIn: 'root' })
export class AddonModUrlHelperProvider {
  /** Opens an address: in the app when it has a screen for it, else in the browser. */
  open(url: string): Promise<void> {
    return CoreLoadings.showErrand(() =>
      CoreSites.visitLink(url, { checkRoot: true, openBrowserRoot: true }),
    );
  }
}

export const AddonModUrlHelper = makeSingleton(AddonModUrlHelperProvider);
