import { CoreConstants } from '@/services/constants';
import type { CoreCourseModuleData } from '@/services/course/course-data';
import { CoreEvents } from '@/services/events/events';
import { DownloadStatus } from '@/services/files/download-status';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { CoreCourseFormatDelegate } from './course-format-delegate';
import { CoreCourseModuleDelegate } from './course-module-delegate';
import { CoreCourseModuleHandlerBase } from './course-module-handler-base';
import {
  CoreCourseModulePrefetchDelegate,
  type CoreCourseModulePrefetchHandler,
} from './course-module-prefetch-delegate';
import { CoreCourseOptionsDelegate } from './course-options-delegate';

const SCHOOL = 'https://school.example';
const { FEATURE_GROUPS, FEATURE_RATE } = CoreConstants;
const { DOWNLOADED, DOWNLOADING, OUTDATED, DOWNLOADABLE_NOT_DOWNLOADED } = DownloadStatus;

const makeModule = (changes: Partial<CoreCourseModuleData> = {}): CoreCourseModuleData => ({
  id: 12,
  name: 'News',
  modname: 'forum',
  modplural: 'Forums',
  modicon: 'icon.svg',
  instance: 3,
  course: 5,
  section: 1,
  visible: 1,
  uservisible: true,
  visibleoncoursepage: 1,
  indent: 0,
  ...changes,
});

class ForumHandler extends CoreCourseModuleHandlerBase {
  readonly modName = 'forum';
  override supportedFeatures = { [FEATURE_GROUPS]: false };
  getMainComponent = async () => undefined;
}

describe('Delegates of courses', () => {
  let accounts: TestAccounts;
  beforeEach(() => (accounts = new TestAccounts()));
  afterEach(() => {
    vi.unstubAllGlobals();
    vi.restoreAllMocks();
  });

  describe('CoreCourseModuleDelegate', () => {
    const tap = async (module: CoreCourseModuleData) => {
      const data = await CoreCourseModuleDelegate.getModuleDataFor(module.modname, module, 5);
      await data.action!(new Event('click'), module, 5, { params: { sort: 'newest' } });
      return accounts.navigator.navigateToSitePath.mock.lastCall;
    };

    it('leads to the page of a module, or to what is known of one that can not be opened', async () => {
      vi.spyOn(console, 'error').mockReturnValue();
      const handler = new ForumHandler();
      CoreCourseModuleDelegate.registerHandler(handler);
      await accounts.signIn(SCHOOL);
      const [forum, hidden] = [makeModule(), makeModule({ uservisible: false })];
      const unknown = makeModule({ modname: 'game' });

      expect(await tap(forum)).toEqual([
        'mod_forum/5/12',
        { params: { sort: 'newest', module: forum } },
      ]);
      for (const module of [hidden, unknown]) {
        expect(await tap(module)).toEqual(['course/5/12/module-preview', { params: { module } }]);
      }
      vi.spyOn(handler, 'getData').mockRejectedValue(new Error());
      expect(await tap(forum)).toEqual([
        'course/5/12/module-preview',
        { params: { module: forum } },
      ]);
    });

    it('tells types that the site disables from those that the app does not know', async () => {
      CoreCourseModuleDelegate.registerHandler(new ForumHandler());
      const supportsRating = () =>
        CoreCourseModuleDelegate.supportsFeature('forum', FEATURE_RATE, 'unknown');
      await accounts.signIn(SCHOOL);
      await CoreCourseModuleDelegate.ready();
      expect(CoreCourseModuleDelegate.getHandlerName('forum')).toBe('AddonModForum');
      expect(CoreCourseModuleDelegate.supportsFeature('forum', FEATURE_GROUPS, true)).toBe(false);
      expect(supportsRating()).toBe('unknown');

      await accounts.signIn('https://college.example', {
        disabledFeatures: 'CoreCourseModuleDelegate_AddonModForum',
      });
      await CoreCourseModuleDelegate.ready();
      expect(CoreCourseModuleDelegate.getHandlerName('forum')).toBe('');
      expect(CoreCourseModuleDelegate.isModuleDisabledInSite('forum')).toBe(true);
      expect(CoreCourseModuleDelegate.isModuleDisabledInSite('game')).toBe(false);
    });
  });

  describe('CoreCourseModulePrefetchDelegate', () => {
    const module = makeModule();
    const handler: CoreCourseModulePrefetchHandler = {
      name: 'AddonModForum',
      modName: 'forum',
      component: 'forum',
      updatesNames: /^configuration$|files$/,
      isEnabled: async () => true,
      prefetch: async () => {},
      download: async () => {},
      getDownloadSize: async () => ({ size: 0, total: true }),
      invalidateContent: async () => {},
    };
    const getStatus = () => CoreCourseModulePrefetchDelegate.getModuleStatus(module, 5);
    let updates: { name: string; time: number }[];
    let told: string[];

    beforeEach(async () => {
      updates = [{ name: 'configuration', time: 100 }];
      told = [];
      accounts.sites.answers.core_course_get_updates = () => [{ cmid: 12, updates }];
      CoreCourseModulePrefetchDelegate.registerHandler(handler);
      await accounts.signIn(SCHOOL, { functions: ['core_course_get_updates'] });
      CoreEvents.on(CoreEvents.PACKAGE_STATUS_CHANGED, ({ component, componentId, status }) =>
        told.push(`${component} ${componentId} ${status}`),
      );
    });

    it('follows a module from its download to the next change that matters', async () => {
      let end = () => {};
      const download = vi.fn(() => new Promise<void>((resolve) => (end = resolve)));
      const run = () => CoreCourseModulePrefetchDelegate.downloadModule(module, 5, download);
      expect(await getStatus()).toBe(DOWNLOADABLE_NOT_DOWNLOADED);

      const both = [run(), run()];
      await vi.waitFor(() => expect(download).toHaveBeenCalled());
      expect(await getStatus()).toBe(DOWNLOADING);
      end();
      await Promise.all(both);
      expect(download).toHaveBeenCalledOnce();
      expect(told).toEqual(['forum 12 downloading', 'forum 12 downloaded']);

      updates.push({ name: 'discussions', time: 200 });
      await CoreCourseModulePrefetchDelegate.invalidateModules([module], 5);
      expect(await getStatus()).toBe(DOWNLOADED);
      updates.push({ name: 'introfiles', time: 200 });
      await CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(5);
      expect(await getStatus()).toBe(OUTDATED);

      await CoreCourseModulePrefetchDelegate.forgetDownload(module);
      expect(await getStatus()).toBe(DOWNLOADABLE_NOT_DOWNLOADED);
    });

    it('keeps the former status when a download fails', async () => {
      const run = (download: () => Promise<void>) =>
        CoreCourseModulePrefetchDelegate.downloadModule(module, 5, download);
      await expect(run(() => Promise.reject(new Error('cut off')))).rejects.toThrow('cut off');
      expect(await getStatus()).toBe(DOWNLOADABLE_NOT_DOWNLOADED);

      await run(async () => {});
      accounts.sites.isOffline = true;
      vi.spyOn(console, 'warn').mockReturnValue();
      await CoreCourseModulePrefetchDelegate.invalidateCourseUpdates(5);
      await expect(run(async () => {})).rejects.toThrow();
      expect(await getStatus()).toBe(DOWNLOADED);
    });

    it('offers no download where the site or the module forbids it', async () => {
      const isDownloadable = (changes: Partial<CoreCourseModuleData>) =>
        CoreCourseModulePrefetchDelegate.isModuleDownloadable(makeModule(changes), 5);
      expect(await isDownloadable({})).toBe(true);
      expect(await isDownloadable({ modname: 'chat' })).toBe(false);
      expect(await isDownloadable({ uservisible: false })).toBe(false);

      await accounts.signIn('https://college.example', { downloadfiles: false });
      expect(await isDownloadable({})).toBe(false);
      expect(await getStatus()).toBeUndefined();
    });
  });

  it('names courses and gives them the tabs that features have for them', async () => {
    vi.spyOn(console, 'warn').mockReturnValue();
    const course = {
      id: 5,
      fullname: 'Biology 1',
      displayname: 'Biology',
      shortname: 'bio',
      summary: '',
      categoryid: 1,
      format: 'weeks',
    };
    const register = (name: string, priority: number, isEnabledForCourse: () => Promise<boolean>) =>
      CoreCourseOptionsDelegate.registerHandler({
        name,
        priority,
        isEnabled: async () => true,
        isEnabledForCourse,
        getDisplayData: () => ({ title: name, page: name }),
      });
    register('notes', 200, async () => true);
    register('grades', 400, async () => true);
    register('badges', 500, async () => false);
    register('broken', 600, () => Promise.reject(new Error()));
    CoreCourseFormatDelegate.registerHandler({
      name: 'weeks',
      format: 'weeks',
      isEnabled: async () => true,
      getCourseTitle: ({ displayname }, sections = []) =>
        `${displayname}: ${sections.length} weeks`,
    });
    await accounts.signIn(SCHOOL);

    const tabs = await CoreCourseOptionsDelegate.getHandlersToDisplay(course);
    expect(tabs.map(({ name }) => name)).toEqual(['grades', 'notes']);
    expect(CoreCourseFormatDelegate.getCourseTitle(course, [])).toBe('Biology: 0 weeks');
    expect(CoreCourseFormatDelegate.getCourseTitle({ ...course, format: 'other' })).toBe('Biology');
    await CoreSites.logout();
    expect(CoreCourseFormatDelegate.getCourseTitle(course)).toBe('Biology');
  });
});
