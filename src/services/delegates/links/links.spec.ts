/*
 * Follows links from an address to what opens in the end, through the delegate, the helper and
 * handlers registered before each test. Tests sign accounts in, send a link through
 * `CoreSites.visitLink` or straight to the helper or delegate, and compare what the post handler,
 * the browser stub or the navigation mocks recorded. The order of sign-ins matters: the latest
 * account is the one in use, so a last sign-in to another site leaves the link without a preferred
 * account.
 */
import { TestBed } from '@angular/core/testing';

import {
  CoreCourseHelperProvider,
  type CoreCourseOpenModuleOptions,
} from '@/services/course/course-helper';
import { CoreDomUtilsProvider } from '@/services/dialogs/dom-utils';
import { CoreModalsProvider } from '@/services/dialogs/modals';
import { CoreSites } from '@/services/sites/sites';
import { CoreUtilsProvider } from '@/services/util/utils';
import { TestAccounts } from '@/testing/accounts';
import { CoreContentLinksHandlerBase, type CoreContentLinksActionData } from './link-handler';
import { CoreContentLinksDelegate } from './links-delegate';
import { CoreContentLinksHelper } from './links-helper';
import { CoreContentLinksModuleGradeHandler } from './module-grade-handler';
import { CoreContentLinksModuleIndexHandler } from './module-index-handler';
import { CoreContentLinksModuleListHandler } from './module-list-handler';

const SCHOOL = 'https://school.example/learn';
const COLLEGE = 'https://college.example';
const POST = '/mod/forum/post.php?id=3';

class PostHandler extends CoreContentLinksHandlerBase {
  name = 'post';
  /**
   * With the `g` flag, `RegExp.test` would carry `lastIndex` over from one call to the next. The
   * delegate looks handlers up with `url.search`, which ignores it, so repeated lookups agree.
   */
  pattern = /\/mod\/forum\/post\.php/g;
  override featureName = 'CoreCourseModuleDelegate_AddonModForum';
  readonly opened: (string | undefined)[] = [];

  getActions(): CoreContentLinksActionData[] {
    // Names no `sites`, so the delegate fills in the accounts for which the handler is enabled.
    return [{ action: async (siteId) => this.opened.push(siteId) }];
  }
}

class IndexHandler extends CoreContentLinksModuleIndexHandler {
  override name = 'index';
  /**
   * Assigned after the base constructor has run, which is early enough because the base calls it
   * when the action runs.
   */
  protected override getPageParams = (_: string, { sort }: Record<string, string>) => ({ sort });
}

class ListHandler extends CoreContentLinksModuleListHandler {
  override name = 'list';
  override title = 'Forums';
}

describe('Links', () => {
  let accounts: TestAccounts;
  let posts: PostHandler;
  const dialogs = { showErrorModal: vi.fn() };
  const openInBrowser = vi.fn(async () => {});

  beforeEach(() => {
    // `dialogs` and `openInBrowser` are created once for all tests, so calls recorded by an
    // earlier test have to go.
    vi.clearAllMocks();
    accounts = new TestAccounts();
    // Has to come before the first service is injected, since TestBed refuses overrides once its
    // module exists.
    TestBed.overrideProvider(CoreDomUtilsProvider, { useValue: dialogs });
    vi.spyOn(CoreUtilsProvider.prototype, 'openInBrowser').mockImplementation(openInBrowser);
    posts = new PostHandler();
    CoreContentLinksHelper.registerSiteChooser(async () => class {});
    CoreContentLinksDelegate.registerHandler(posts);
    CoreContentLinksDelegate.registerHandler(new ListHandler('AddonModForum', 'forum'));
  });
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  // Empties the list while reading it, so each call returns just the accounts that opened a post
  // since the previous call.
  const openedBy = () => posts.opened.splice(0);

  it('opens a link with the account in use, with the only one that can, or with the chosen one', async () => {
    const ani = await accounts.signIn(SCHOOL, { userid: 5, username: 'ani' });
    const budi = await accounts.signIn(SCHOOL, { userid: 6, username: 'budi' });
    await CoreSites.visitLink(SCHOOL + POST);
    await CoreSites.visitLink(SCHOOL + POST, { siteId: ani });
    await CoreContentLinksHelper.handleLink(SCHOOL + POST, 'ani');
    expect(openedBy()).toEqual([budi, ani, ani]);

    // The account in use now belongs to another site, so neither ani nor budi is preferred and the
    // helper has to ask.
    await accounts.signIn(COLLEGE);
    const choose = vi.spyOn(CoreModalsProvider.prototype, 'openModal').mockResolvedValue(ani);
    await CoreSites.visitLink(SCHOOL + POST);
    // Closing the chooser without a choice gives undefined, and the link then opens nowhere.
    choose.mockResolvedValue(undefined);
    await CoreSites.visitLink(SCHOOL + POST);
    const { componentProps } = choose.mock.calls[1][0];
    expect(componentProps).toEqual({
      url: SCHOOL + POST,
      siteIds: expect.arrayContaining([ani, budi]),
    });
    expect(openedBy()).toEqual([ani]);
    expect(openInBrowser).not.toHaveBeenCalled();
  });

  it('leaves a link to the browser that no handler takes there', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    await accounts.signIn(SCHOOL, {
      disabledFeatures: 'CoreCourseModuleDelegate_AddonModForum',
    });
    await accounts.signIn(COLLEGE);
    vi.spyOn(posts, 'isEnabled').mockRejectedValue(new Error());
    // Each link fails for its own reason: the feature is disabled, `isEnabled` rejects, no account
    // belongs to the site, and no pattern matches.
    const links = [SCHOOL + POST, COLLEGE + POST, `https://other.example${POST}`, `${COLLEGE}/my`];
    for (const link of links) {
      await CoreSites.visitLink(link);
    }

    expect(openInBrowser.mock.calls.flat()).toEqual(links);
    // Refused by `CoreUrl.isAllowed` before any lookup, although the text contains an address that
    // the post pattern would match.
    expect(await CoreContentLinksHelper.handleLink(`javascript:alert("${COLLEGE}${POST}")`)).toBe(
      false,
    );
  });

  it('never takes the page of a site for one of a site around it', async () => {
    // This site's address is a prefix of `SCHOOL`, so the link below starts with both addresses.
    await accounts.signIn('https://school.example', { username: 'ani' });
    const inner = await accounts.signIn(SCHOOL);
    await accounts.signIn(COLLEGE);

    await CoreSites.visitLink(SCHOOL + POST);
    expect(openedBy()).toEqual([inner]);
  });

  it('opens the home of a site for its own address', async () => {
    const school = await accounts.signIn(SCHOOL);
    await accounts.signIn(COLLEGE);
    await CoreSites.visitLink(`${SCHOOL}/`, { checkRoot: true });
    expect(accounts.navigator.navigateToSiteHome).toHaveBeenCalledWith({ siteId: school });

    await CoreSites.visitLink(SCHOOL, { checkRoot: true, openBrowserRoot: true });
    expect(openInBrowser).toHaveBeenCalledWith(SCHOOL);
  });

  it('says why a link can be opened with no account', async () => {
    await accounts.signIn(SCHOOL);
    // The site is stored but no handler matches. With the next link it is the reverse: the post
    // pattern matches, but no account belongs to the site.
    await CoreContentLinksHelper.goToChooseSite(`${SCHOOL}/unknown.php`);
    await CoreContentLinksHelper.goToChooseSite(COLLEGE + POST);

    expect(dialogs.showErrorModal.mock.calls.map(([{ message }]) => message)).toEqual([
      'core.contentlinks.errornoactions',
      'core.contentlinks.errornosites',
    ]);
  });

  it('finds the site in a link also when it is not on this device', async () => {
    await accounts.signIn(SCHOOL);
    const find = (url: string) => CoreContentLinksDelegate.getSiteUrl(url);

    expect(await find(`${SCHOOL}/anything`)).toBe(SCHOOL);
    // No account is stored for this site, so the address is cut where the handler's pattern
    // starts, which keeps the `/a`.
    expect(await find(`${COLLEGE}/a${POST}`)).toBe(`${COLLEGE}/a`);
    expect(await find(`${COLLEGE}/a/b`)).toBeUndefined();
  });

  // The third and fourth queries pass the pattern, which asks for just one digit after `id=`, so
  // `idFrom` has to turn them down. The empty one already fails the pattern.
  it.each([
    ['?id=5', 'course/5/list-mod-type'],
    ['?lang=en&id=5', 'course/5/list-mod-type'],
    ['?id=5/../../login', undefined],
    [`?id=${'9'.repeat(25)}`, undefined],
    ['', undefined],
  ])('lists the activities of a course for index.php%s: %s', async (query, path) => {
    const siteId = await accounts.signIn(SCHOOL);
    const url = `${SCHOOL}/mod/forum/index.php${query}`;
    const [action] = await CoreContentLinksDelegate.getActionsFor(url);
    expect(action?.sites).toEqual(path && [siteId]);

    await action?.action(siteId);
    if (path) {
      expect(accounts.navigator.navigateToSitePath).toHaveBeenCalledWith(path, {
        siteId,
        params: { modName: 'forum', title: 'Forums' },
      });
    }
  });

  // `id` wins over the instance parameter. `id=0&f=9x` matches the pattern, yet neither value is a
  // usable id, so there is no action. For grades, `userid` must be absent or equal to the 5 of the
  // signed-in account.
  it.each([
    ['view.php?id=7&sort=new', ['navigateToModule', 7, 'new']],
    ['view.php?f=9', ['navigateToModuleByInstance', 9, undefined]],
    ['view.php?id=0&f=9x', undefined],
    ['grade.php?id=7', ['navigateToModule', 7, undefined]],
    ['grade.php?id=7&userid=5', ['navigateToModule', 7, undefined]],
    ['grade.php?id=7&userid=6', undefined],
  ])('opens the activity of %s: %j', async (page, expected) => {
    let opened: unknown[] | undefined;
    for (const name of ['navigateToModule', 'navigateToModuleByInstance'] as const) {
      vi.spyOn(CoreCourseHelperProvider.prototype, name).mockImplementation(
        async (id: number, ...rest: unknown[]) => {
          // The options come last in both methods, but the one for instances has the module's name
          // before them.
          const { modNavOptions } = rest.at(-1) as CoreCourseOpenModuleOptions;
          opened = [name, id, modNavOptions?.params?.['sort']];
        },
      );
    }
    CoreContentLinksDelegate.registerHandler(new IndexHandler('AddonModForum', 'forum', 'f'));
    CoreContentLinksDelegate.registerHandler(
      new CoreContentLinksModuleGradeHandler('AddonModForum', 'forum'),
    );
    await accounts.signIn(SCHOOL, { userid: 5 });

    await CoreContentLinksHelper.handleLink(`${SCHOOL}/mod/forum/${page}`);
    expect(opened).toEqual(expected);
  });
});
