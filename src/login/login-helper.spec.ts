import { CoreConfig } from '@/services/config/config';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { CoreLoginHelper } from './login-helper';

const SCHOOL = 'https://school.test';
const MINUTE = 60_000;

describe('CoreLoginHelper', () => {
  it('groups the accounts by their sites, and takes deleted ones out', async () => {
    const accounts = new TestAccounts();
    const college = await accounts.signIn('https://college.test');
    const budi = await accounts.signIn(SCHOOL, { userid: 6, fullname: 'Budi' });
    const ani = await accounts.signIn(SCHOOL, { userid: 5, fullname: 'Ani' });
    const list = await CoreLoginHelper.getAccountsList();

    expect(list).toMatchObject({
      currentSite: { id: ani, badge: 0 },
      sameSite: [{ id: budi }],
      otherSites: [[{ id: college }]],
      count: 3,
    });

    await CoreLoginHelper.deleteAccountFromList(list, { id: college });
    expect(list).toMatchObject({ sameSite: [{ id: budi }], otherSites: [], count: 2 });
    expect(await CoreSites.getSitesIds()).not.toContain(college);
  });

  it('remembers for an hour that a new password was asked for', async () => {
    vi.useFakeTimers({ toFake: ['Date'] });
    await CoreLoginHelper.passwordResetRequested(SCHOOL);

    vi.setSystemTime(Date.now() + 59 * MINUTE);
    await CoreLoginHelper.cleanUpPasswordResets();
    expect(await CoreLoginHelper.wasPasswordResetRequestedRecently(SCHOOL)).toBe(true);

    vi.setSystemTime(Date.now() + MINUTE);
    expect(await CoreLoginHelper.wasPasswordResetRequestedRecently(SCHOOL)).toBe(false);
    await CoreLoginHelper.cleanUpPasswordResets();
    await expect(CoreConfig.get('password-resets')).rejects.toThrow();
    vi.useRealTimers();
  });
});
