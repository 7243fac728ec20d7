/*
 * Checks how delegates gather the handlers that a site has, and how a lazy instance puts off
 * loading its code. The delegate tests register handlers, sign in through TestAccounts and then
 * wait for the answers, which come asynchronously. Lists of the main menu land in `shown`, which
 * starts empty for each test, so a test can check how many lists were emitted as well as the last
 * one. Where timing matters, a test keeps the resolver of a handler's answer and settles it by
 * hand.
 */
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { createLazyInstance } from './lazy-instance';
import {
  CoreMainMenuDelegate,
  type CoreMainMenuDisplayData,
  type CoreMainMenuHandler,
} from './main-menu-delegate';
import { CoreSettingsDelegate } from './settings-delegate';
import { CoreTagAreaDelegate } from './tag-area-delegate';

const SCHOOL = 'https://school.example';
const COLLEGE = 'https://college.example';

describe('Delegates', () => {
  let accounts: TestAccounts;
  let shown: CoreMainMenuDisplayData[][];
  const pages = () => shown.at(-1)?.map(({ page }) => page);

  // The spread comes last, so `changes` can replace any default. Repeated calls of getDisplayData
  // give the same record, into which the delegate writes the handler's priority if it has none.
  const tab = (name: string, changes: Partial<CoreMainMenuHandler> = {}): CoreMainMenuHandler => {
    const data = { icon: 'fas-star', title: name, page: name };
    return { name, isEnabled: async () => true, getDisplayData: () => data, ...changes };
  };

  beforeEach(() => {
    accounts = new TestAccounts();
    shown = [];
  });
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  const watch = () =>
    CoreMainMenuDelegate.getHandlersObservable().subscribe((tabs) => shown.push(tabs));

  it('shows what the site has, by priority, and nothing of a feature that it disables or that fails', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'error').mockReturnValue();
    const own = { icon: 'fas-star', title: 'own', page: 'own', priority: 950 };
    // Does nothing until the slow handler is asked at the sign-in, which puts the resolver of its
    // promise here.
    let answer = (_: boolean) => {};
    [
      tab('slow', { isEnabled: () => new Promise<boolean>((resolve) => (answer = resolve)) }),
      tab('low', { priority: 600 }),
      tab('off', { isEnabled: async () => false }),
      tab('unsure', { isEnabled: () => Promise.reject(new Error()) }),
      tab('broken', {
        // Throws before there is a promise to reject. The delegate makes the call inside its try
        // block, so this counts as a no too.
        isEnabled: () => {
          throw new Error();
        },
      }),
      tab('empty', {
        getDisplayData: () => {
          throw new Error();
        },
      }),
      tab('disabled'),
      tab('high', { priority: 900 }),
      tab('own', { priority: 1, getDisplayData: () => own }),
    ].forEach((handler) => CoreMainMenuDelegate.registerHandler(handler));
    watch();
    await accounts.signIn(SCHOOL, { disabledFeatures: 'A,CoreMainMenuDelegate_disabled' });
    // The answers are awaited together, so one pending handler holds back the whole list.
    expect(CoreMainMenuDelegate.areHandlersLoaded()).toBe(false);
    answer(false);
    await CoreMainMenuDelegate.ready();

    expect(CoreMainMenuDelegate.areHandlersLoaded()).toBe(true);
    // The record of `own` brings its own 950, which wins over the handler's 1; the others take the
    // handler's number. That gives 950, 900, 600.
    expect(pages()).toEqual(['own', 'high', 'low']);
    // The record itself, so that screens see a changed badge.
    expect(shown[0][0]).toBe(own);
    expect(shown[0][1].priority).toBe(900);
    expect(CoreMainMenuDelegate.hasHandler('disabled')).toBe(true);
    expect(CoreMainMenuDelegate.hasHandler('disabled', true)).toBe(false);
  });

  it('never shows the handlers of an account that was left', async () => {
    let answer = (_: boolean) => {};
    const slow = vi.fn(() => new Promise<boolean>((resolve) => (answer = resolve)));
    CoreMainMenuDelegate.registerHandler(tab('slow', { isEnabled: slow }));
    watch();

    await accounts.signIn(SCHOOL);
    // Kept now, because the next sign-in asks the handler again and overwrites `answer`.
    const answerForSchool = answer;
    await accounts.signIn(COLLEGE);
    answer(false);
    await CoreMainMenuDelegate.ready();
    answerForSchool(true);
    await Promise.resolve();
    // The single empty list is the college's. The school's late yes belongs to an update that is
    // no longer the newest, so its result is dropped.
    expect(shown).toEqual([[]]);

    await CoreSites.logout();
    expect(CoreMainMenuDelegate.areHandlersLoaded()).toBe(false);
    // Whoever comes between two accounts gets nothing of the former one.
    watch();
    // Logging out resets the handlers to undefined, which the observable filters out, so the new
    // subscriber adds nothing to `shown`.
    expect(shown).toEqual([[]]);
  });

  it('asks again when the site changes, and when a handler comes later', async () => {
    const id = await accounts.signIn(SCHOOL);
    const toggle = { title: 'finger', toggleChecked: false, toggle: async () => {} };
    CoreSettingsDelegate.registerHandler({
      name: 'finger',
      isEnabled: async () => true,
      getDisplayData: () => toggle,
    });
    // Registering while logged in starts a new update, and ready() waits for that one.
    await CoreSettingsDelegate.ready();
    expect(CoreSettingsDelegate.getHandlers()).toEqual([toggle]);

    accounts.sites.answers.core_site_get_config = () => ({
      tool_mobile_disabledfeatures: 'CoreSettingsDelegate_finger',
    });
    await CoreSites.updateSiteInfo(id);
    await CoreSettingsDelegate.ready();
    expect(CoreSettingsDelegate.getHandlers()).toEqual([]);
  });

  it('finds handlers by what they handle, under the name that they have then', async () => {
    const handler = {
      name: 'own',
      type: 'mod_book/chapters',
      // It stands in for a plug-in of the site.
      isEnabled: async () => !!(handler.name = 'plugin'),
      parseContent: (content: string) => [content],
      getComponent: () => class {},
    };
    CoreTagAreaDelegate.registerHandler(handler);
    // The site disables `own`, yet the handler stays: its name is read after isEnabled has changed
    // it to `plugin`.
    await accounts.signIn(SCHOOL, { disabledFeatures: 'CoreTagAreaDelegate_own' });

    // Right after the login it waits for the handlers.
    expect(await CoreTagAreaDelegate.parseContent('mod_book', 'chapters', 'x')).toEqual(['x']);
    expect(await CoreTagAreaDelegate.parseContent('mod_wiki', 'pages', 'x')).toEqual([]);
    expect(CoreTagAreaDelegate.getHandlerName('mod_book/chapters')).toBe('plugin');
    expect(CoreTagAreaDelegate.getHandlerName('mod_wiki/pages')).toBe('');
  });
});

describe('createLazyInstance', () => {
  it('loads the real handler at its first use, and again after a failure', async () => {
    class Handler {
      name = 'real';
      interval = 5;
      getInterval(factor: number) {
        return this.interval * factor;
      }
    }
    const load = vi.fn(async () => new Handler()).mockRejectedValueOnce(new Error('offline'));
    const handler = createLazyInstance<Handler>(load);
    handler.setEagerInstance({ name: 'eager' });
    handler.setLazyMethods(['getInterval']);

    expect(handler.name).toBe('eager');
    expect(load).not.toHaveBeenCalled();
    await expect(handler.getInterval(2)).rejects.toThrow('offline');
    // The failed load was forgotten, so this call loads again. It runs on the real instance, whose
    // interval gives 5 * 2 = 10.
    expect(await handler.getInterval(2)).toBe(10);
    expect(await handler.getInterval(3)).toBe(15);
    // One failed load and one that worked; the third call reused the loaded instance.
    expect(load).toHaveBeenCalledTimes(2);
  });
});
