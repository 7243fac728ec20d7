import type {
  CoreSettingsHandler,
  CoreSettingsToggleData,
} from '@/services/delegates/settings-delegate';
import { CoreSites } from '@/services/sites/sites';

/** The switch among the preferences of an account. */
export class ZelmarBiometricLoginSettingsHandlerService implements CoreSettingsHandler {
  readonly name = 'ZelmarBiometricLogin';
  readonly priority = 200;

  /** By account: each has its own choice. */
  private readonly switches = new Map<string, CoreSettingsToggleData | undefined>();

  async isEnabled(): Promise<boolean> {
    const site = CoreSites.getCurrentSite();
    if (!site) {
      return false;
    }
    const { readSwitch } = await import('./settings-switch');
    this.switches.set(site.id, await readSwitch(site));

    return !!this.switches.get(site.id);
  }

  getDisplayData(): CoreSettingsToggleData {
    const data = this.switches.get(CoreSites.getCurrentSiteId());
    if (!data) {
      throw new Error('Biometric method is required.');
    }

    return data;
  }
}
