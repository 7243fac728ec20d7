import type { CoreCourseSectionRecord } from '@/services/course/course.contract';
import { CoreSiteHome } from '@/services/course/site-home';
import { CoreContentLinksDelegate } from '@/services/delegates/links/links-delegate';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { CoreSiteHomeIndexLinkHandler, CoreSiteHomeTabHandler } from './site-home-handlers';

const SITE = 'https://school.example/learn';

describe('The site home', () => {
  beforeEach(async () => {
    const accounts = new TestAccounts();
    await accounts.signIn(SITE);
    const section = { section: 1, summary: 'Welcome', contents: [] as never[] };
    accounts.sites.answers.core_course_get_contents = () => [
      section as Partial<CoreCourseSectionRecord> as CoreCourseSectionRecord,
    ];
  });
  afterEach(() => vi.unstubAllGlobals());

  it.each([
    ['/', false],
    ['/index.php', true],
    ['/index.php?redirect=0', true],
    ['/?redirect=0', true],
    ['/course/view.php?lang=en&id=1', true],
    ['/course/view.php?id=2', false],
    ['/user/index.php', false],
    ['/user/index.php?id=1', false],
    ['/calendar/index.php?redirect=0', false],
  ])('opens for %s: %s', async (path, opens) => {
    CoreContentLinksDelegate.registerHandler(CoreSiteHomeIndexLinkHandler);
    const actions = await CoreContentLinksDelegate.getActionsFor(SITE + path);
    expect(actions.length > 0).toBe(opens);
  });

  it('is a tab where the site has something to show there', async () => {
    const isThere = (settings: Record<string, string>) => {
      CoreSites.getRequiredCurrentSite().setConfig(settings);
      return CoreSiteHomeTabHandler.isEnabledForSite();
    };

    expect(await isThere({ numsections: '1' })).toBe(true);
    expect(await isThere({ numsections: '0' })).toBe(false);
    expect(await isThere({ numsections: '0', frontpageloggedin: '2' })).toBe(true);
    expect(
      await isThere({
        numsections: '1',
        tool_mobile_disabledfeatures: 'CoreMainMenuDelegate_CoreSiteHome',
      }),
    ).toBe(false);
  });

  it('offers what the site lists, in its order', () => {
    expect(CoreSiteHome.getFrontPageItems('5, 1,99,,x,1')).toEqual([
      'COURSE_SEARCH_BOX',
      'NEWS_ITEMS',
    ]);
    expect(CoreSiteHome.getFrontPageItems()).toEqual([]);
  });
});
