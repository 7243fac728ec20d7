import { CoreCoursesDashboard } from '@/services/course/dashboard';
import type { CoreCoursesDashboardBlock } from '@/services/course/dashboard.contract';
import { CoreBlockDelegate } from '@/services/delegates/blocks/block-delegate';
import {
  CoreMainMenuDelegate,
  CoreMainMenuHomeDelegate,
} from '@/services/delegates/main-menu-delegate';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { CoreMainMenuHomeHandler } from '../home/home-handler';
import { CoreCoursesMyCoursesMainMenuHandler } from '../my-courses/my-courses-handler';
import { CoreDashboardHomeHandler } from './dashboard-handler';

const SCHOOL = 'https://school.example';
const FUNCTION = 'core_block_get_dashboard_blocks';

const makeBlock = (region: string, changes: Partial<CoreCoursesDashboardBlock> = {}) => ({
  instanceid: 5,
  name: 'timeline',
  region,
  visible: true,
  ...changes,
});

describe('Dashboard', () => {
  let accounts: TestAccounts;
  let blocks: CoreCoursesDashboardBlock[];
  let asked: unknown[];

  beforeEach(() => {
    accounts = new TestAccounts();
    blocks = [];
    asked = [];
    accounts.sites.answers[FUNCTION] = (params) => {
      asked.push(params);
      return { blocks };
    };
  });
  afterEach(() => vi.unstubAllGlobals());

  it.each([
    [['content', 'side-pre', 'forced'], ['content'], ['side-pre', 'forced']],
    [['side-pre', 'center'], ['center'], ['side-pre']],
    [['side-pre'], [], ['side-pre']],
  ])('of blocks in %j has %j in the middle', async (regions, main, side) => {
    blocks = regions.map((region) => makeBlock(region));
    await accounts.signIn(SCHOOL, { functions: [FUNCTION] });
    const { mainBlocks, sideBlocks } = await CoreCoursesDashboard.getDashboardBlocks();
    expect([mainBlocks, sideBlocks].map((some) => some.map(({ region }) => region))).toEqual([
      main,
      side,
    ]);
  });

  it('leaves out the overview that belongs to the page itself, and asks old sites for one page only', async () => {
    blocks = [
      makeBlock('forced', { name: 'myoverview', instanceid: 0 }),
      makeBlock('forced', { name: 'myoverview' }),
    ];
    await accounts.signIn(SCHOOL, { functions: [FUNCTION] });
    expect(await CoreCoursesDashboard.getDashboardBlocksFromWS('__courses', 7)).toEqual([
      blocks[1],
    ]);
    expect(asked).toEqual([{ returncontents: true, mypage: '__courses', userid: 7 }]);

    await accounts.signIn('https://old.example', { functions: [FUNCTION], release: '3.9' });
    expect(await CoreCoursesDashboard.getDashboardBlocksFromWS()).toEqual(blocks);
    expect(asked.at(-1)).toEqual({ returncontents: true });
    await expect(CoreCoursesDashboard.getDashboardBlocksFromWS('__courses')).rejects.toThrow(
      'mypage',
    );
  });

  it.each([
    ['a site of today', {}, ['home', 'courses']],
    ['somebody who wants to see the courses first', { userhomepage: 3 }, ['courses', 'home']],
    ['a dashboard that shows nothing here', { name: 'canteen' }, ['courses']],
    ['an old site, whose courses are on the dashboard', { release: '3.9' }, ['home']],
    [
      'an old site without a dashboard',
      { release: '3.9', disabledFeatures: 'CoreMainMenuDelegate_CoreCoursesDashboard' },
      ['courses'],
    ],
  ])('tabs of %s', async (_, { name = 'timeline', ...account }: Record<string, unknown>, tabs) => {
    CoreBlockDelegate.registerHandler({
      name: 'AddonBlockTimeline',
      blockName: 'timeline',
      isEnabled: async () => true,
      getDisplayData: () => undefined,
    });
    blocks = [makeBlock('content', { name: String(name) })];
    CoreMainMenuDelegate.registerHandler(CoreMainMenuHomeHandler);
    CoreMainMenuDelegate.registerHandler(CoreCoursesMyCoursesMainMenuHandler);
    CoreMainMenuHomeDelegate.registerHandler(CoreDashboardHomeHandler);
    await accounts.signIn(SCHOOL, { functions: [FUNCTION], ...account });
    await CoreMainMenuDelegate.ready();

    const shown: string[] = [];
    CoreMainMenuDelegate.getHandlersObservable().subscribe((entries) =>
      shown.push(...entries.map(({ page }) => page)),
    );
    expect(shown).toEqual(tabs);
    await CoreSites.logout();
  });
});
