import type { CoreSettingsToggleData } from '@/services/delegates/settings-delegate';
import type { CoreSite } from '@/services/sites/site';
import { ZelmarBiometricLogin } from './biometric-login';
import { LOGIN_METHODS } from './methods';

/** The switch as it stands for an account; nothing on devices that can't recognise anybody. */
export async function readSwitch(site: CoreSite): Promise<CoreSettingsToggleData | undefined> {
  const method = await ZelmarBiometricLogin.getBiometricMethodAvailable();

  return (
    method && {
      title: LOGIN_METHODS[method].setting,
      icon: LOGIN_METHODS[method].icon,
      toggleChecked: await ZelmarBiometricLogin.isEnabledByUser(site),
      toggle: (checked) => ZelmarBiometricLogin.setUserEnabledBiometricLogin(checked, site),
    }
  );
}
