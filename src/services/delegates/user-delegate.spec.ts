import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import {
  CoreUserDelegate,
  CoreUserDelegateContext,
  type CoreUserProfileHandler,
  CoreUserProfileHandlerType,
} from './user-delegate';

const { COURSE, USER_MENU } = CoreUserDelegateContext;
const ANI = { id: 5, fullname: 'Ani' };

describe('CoreUserDelegate', () => {
  let accounts: TestAccounts;
  let shown: string[][];

  const register = (name: string, changes: Partial<CoreUserProfileHandler> = {}) =>
    CoreUserDelegate.registerHandler({
      name,
      type: CoreUserProfileHandlerType.LIST_ITEM,
      isEnabled: async () => true,
      isEnabledForContext: async () => true,
      isEnabledForUser: async () => true,
      getDisplayData: () => ({ title: name, action: () => {} }),
      ...changes,
    });
  const watch = (context: CoreUserDelegateContext, courseId?: number) =>
    CoreUserDelegate.getProfileHandlersFor(ANI, context, courseId).subscribe((entries) =>
      shown.push(entries.map(({ data }) => data.title)),
    );

  beforeEach(async () => {
    accounts = new TestAccounts();
    shown = [];
  });
  afterEach(() => {
    vi.unstubAllGlobals();
  });

  it('shows at once what is known, and again as slow handlers answer', async () => {
    let answer = (_: boolean) => {};
    register('low', { priority: 1 });
    register('slow', {
      priority: 5,
      isEnabledForUser: () => new Promise((resolve) => (answer = resolve)),
    });
    register('elsewhere', { isEnabledForContext: async (context) => context === USER_MENU });
    register('unsure', { isEnabledForUser: () => Promise.reject(new Error()) });
    await accounts.signIn('https://school.example');
    watch(COURSE, 3);

    await vi.waitFor(() => expect(shown.at(-1)).toEqual(['low']));
    expect(CoreUserDelegate.areHandlersLoaded(5, COURSE, 3)).toBe(false);
    answer(true);
    await vi.waitFor(() => expect(shown.at(-1)).toEqual(['slow', 'low']));
    expect(CoreUserDelegate.areHandlersLoaded(5, COURSE, 3)).toBe(true);
    expect(CoreUserDelegate.areHandlersLoaded(5, USER_MENU)).toBe(false);
  });

  it('keeps the answers that may be kept, until the account changes', async () => {
    const isEnabledForUser = vi.fn(async () => true);
    register('kept', { cacheEnabled: true, isEnabledForUser });
    await accounts.signIn('https://school.example');
    await CoreUserDelegate.ready();
    watch(USER_MENU);
    watch(USER_MENU).unsubscribe();
    await vi.waitFor(() => expect(shown.at(-1)).toEqual(['kept']));
    expect(isEnabledForUser).toHaveBeenCalledOnce();

    await CoreSites.logout();
    shown = [];
    await accounts.signIn('https://college.example');
    await vi.waitFor(() => expect(shown.at(-1)).toEqual(['kept']));
    expect(isEnabledForUser).toHaveBeenCalledTimes(2);
  });
});
