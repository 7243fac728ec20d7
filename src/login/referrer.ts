import { Injectable } from '@angular/core';

import { CoreNativePlugins } from '@/platform/native-plugins';
import { makeSingleton } from '@/platform/singleton';
import { CoreConfig } from '@/services/config/config';
import { CoreUtils } from '@/services/util/utils';

/** A site can lead people to the app's page in the store, and name its address there: the referrer. */
@Injectable({ providedIn: 'root' })
export class CoreReferrerService {
  static readonly INSTALL_REFERRER_CONSUMED = 'install_referrer_consumed';

  /** The address of the site that led to this installation, if any. It is given once. */
  async consumeInstallReferrerUrl(): Promise<string | undefined> {
    const plugin = CoreNativePlugins.plugin('installReferrer');
    const setting = CoreReferrerService.INSTALL_REFERRER_CONSUMED;
    if (!plugin || (await CoreConfig.get(setting, 0))) {
      return undefined;
    }

    const answer = await CoreUtils.ignoreErrors(plugin.getReferrer());
    await CoreConfig.set(setting, 1);

    return /siteurl=([^&]+)/.exec(answer?.referrer ?? '')?.[1];
  }
}

export const CoreReferrer = makeSingleton(CoreReferrerService);
