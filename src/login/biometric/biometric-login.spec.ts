import { TestBed } from '@angular/core/testing';

import { AuthenticatorProvider } from '@/platform/authenticator';
import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CoreModals } from '@/services/dialogs/modals';
import { CoreSecureStorage } from '@/services/secure/secure-storage';
import { CoreAccountPagesProvider } from '@/services/sites/screens';
import { CoreSites } from '@/services/sites/sites';
import { TestSites } from '@/testing/site';
import { ZelmarBiometricLogin } from './biometric-login';
import { ZelmarBiometricLoginSettingsHandlerService } from './settings-handler';

const SCHOOL = 'https://school.example';

describe('ZelmarBiometricLogin', () => {
  const secret = new Uint8Array(32).fill(1);
  const device = {
    findMethod: vi.fn(),
    createKey: vi.fn(),
    getSecret: vi.fn(),
    forgetKey: vi.fn(),
  };
  let siteId: string;

  beforeEach(async () => {
    CoreConstants.CONFIG = { sites: [], wsrequestqueuelimit: 10 } as unknown as CoreAppConfig;
    device.findMethod.mockReset().mockResolvedValue('face');
    device.createKey.mockResolvedValue({ id: 'key', secret });
    device.getSecret.mockResolvedValue(secret);
    device.forgetKey.mockReset();
    const done = async () => true;
    TestBed.overrideProvider(AuthenticatorProvider, { useValue: device });
    const pages = {
      mayLeavePages: done,
      closePages: done,
      leaveAccount: done,
      navigateToSiteHome: done,
    };
    TestBed.configureTestingModule({
      providers: [{ provide: CoreAccountPagesProvider, useValue: pages }],
    });
    new TestSites();
    siteId = await CoreSites.newSite(SCHOOL, 'first-token');
  });

  afterEach(() => void vi.unstubAllGlobals());

  it('gives the newest token to the secret of the device, and to nothing else', async () => {
    await ZelmarBiometricLogin.setUserEnabledBiometricLogin(true);
    await CoreSites.updateSiteToken(SCHOOL, 'ani', 'second-token', 'private');
    await ZelmarBiometricLogin.keepLogin(siteId);
    await CoreSites.setSiteLoggedOut(siteId, true);

    expect(await CoreSecureStorage.get(siteId, 'locked_tokens')).not.toContain('-token');
    expect(await ZelmarBiometricLogin.login()).toMatchObject({
      token: 'second-token',
      privateToken: 'private',
    });
    device.getSecret.mockResolvedValue(new Uint8Array(32).fill(2));
    expect(await ZelmarBiometricLogin.login()).toBeUndefined();

    await ZelmarBiometricLogin.setUserEnabledBiometricLogin(false);
    expect(await CoreSecureStorage.get(siteId, 'locked_tokens')).toBeUndefined();
    expect(device.forgetKey).toHaveBeenCalledWith('key');
  });

  it('tells the device when the account is removed', async () => {
    await ZelmarBiometricLogin.setUserEnabledBiometricLogin(true);
    await CoreSites.deleteSite(siteId);
    await ZelmarBiometricLogin.forgetAccount(siteId);
    await ZelmarBiometricLogin.forgetAccount(siteId);
    expect(device.forgetKey).toHaveBeenCalledExactlyOnceWith('key');
  });

  it.each([
    ['people cancel', () => Promise.reject({ name: 'NotAllowedError' }), 'CoreCanceledError'],
    ['keys have no secret', async () => undefined, 'CoreError'],
  ])('stays off when %s', async (_, createKey, name) => {
    device.createKey.mockImplementation(createKey);

    await expect(ZelmarBiometricLogin.setUserEnabledBiometricLogin(true)).rejects.toMatchObject({
      name,
    });
    expect(await ZelmarBiometricLogin.isEnabledByUser()).toBe(false);
  });

  it('has a choice and three advices for each account', async () => {
    const openModal = vi.spyOn(CoreModals, 'openModal').mockResolvedValue(undefined);
    const handler = new ZelmarBiometricLoginSettingsHandlerService();
    const isChecked = async () =>
      (await handler.isEnabled()) && handler.getDisplayData().toggleChecked;
    await ZelmarBiometricLogin.setUserEnabledBiometricLogin(true);
    await ZelmarBiometricLogin.advise();
    expect(await isChecked()).toBe(true);
    expect(openModal).not.toHaveBeenCalled();

    await CoreSites.newSite('https://college.example', 'token');
    for (let visit = 0; visit < 4; visit++) {
      await ZelmarBiometricLogin.advise();
    }
    expect(await isChecked()).toBe(false);
    expect(openModal).toHaveBeenCalledTimes(3);
  });

  it('asks the device for its method once, unless that fails', async () => {
    device.findMethod.mockRejectedValueOnce(new Error()).mockResolvedValueOnce(undefined);
    for (let time = 0; time < 3; time++) {
      expect(await ZelmarBiometricLogin.canShowAdviceModal()).toBe(false);
    }
    expect(device.findMethod).toHaveBeenCalledTimes(2);
  });
});
