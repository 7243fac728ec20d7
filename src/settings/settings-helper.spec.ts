/*
 * Checks what the settings helper does to the look of the document, to running synchronisations
 * and to the storage of a site. Test accounts provide the sites, and spies replace the
 * synchronising, measuring and deleting of files. The look is read from the document's root
 * element, which is shared by the tests, so each test of it stores its own choice before it
 * initialises the helper.
 */
import { CoreConfig } from '@/services/config/config';
import { CoreConstants } from '@/services/constants';
import { CoreCourseProvider } from '@/services/course/course';
import { CoreCronDelegate } from '@/services/delegates/cron/cron-delegate';
import { CoreDomUtils } from '@/services/dialogs/dom-utils';
import { CoreCanceledError } from '@/services/errors/errors';
import { CoreEvents } from '@/services/events/events';
import { CoreFile } from '@/services/files/file';
import { CoreFilepool } from '@/services/files/filepool';
import { CoreSites } from '@/services/sites/sites';
import { TestAccounts } from '@/testing/accounts';
import { CoreSettingsHelper } from './settings-helper';

const { SETTINGS_COLOR_SCHEME, SETTINGS_ZOOM_LEVEL } = CoreConstants;
const root = document.documentElement;

describe('CoreSettingsHelper', () => {
  let accounts: TestAccounts;

  beforeEach(() => {
    accounts = new TestAccounts();
    // Changed in place, because the helper reads this same object each time it needs a level.
    Object.assign(CoreConstants.CONFIG, {
      defaultZoomLevel: 'none',
      zoomlevels: { none: 100, medium: 110, high: 120 },
    });
  });
  afterEach(() => {
    vi.unstubAllGlobals();
  });

  it.each([
    ['high', '120%'],
    ['nolonger', '100%'],
  ])('starts with the text size "%s" as %s', async (level, size) => {
    // "high" is configured as 120. "nolonger" is not among the levels, so the helper falls back to
    // the default "none", which is 100.
    await CoreConfig.set(SETTINGS_ZOOM_LEVEL, level);
    await CoreSettingsHelper.initialize();
    expect(root.style.getPropertyValue('--zoom-level')).toBe(size);
  });

  it('shows the chosen colours unless the site or the configuration has others', async () => {
    const isDark = () => root.classList.contains('scheme-dark');
    await CoreConfig.set(SETTINGS_COLOR_SCHEME, 'dark');
    await CoreSettingsHelper.initialize();
    expect(isDark()).toBe(true);

    await accounts.signIn('https://light.example', { disabledFeatures: 'NoDelegate_DarkMode' });
    // The helper recolours in answer to an event and nobody can await that, so the test looks
    // repeatedly until it is done.
    await vi.waitFor(() => expect(isDark()).toBe(false));
    await CoreSites.logout();
    await vi.waitFor(() => expect(isDark()).toBe(true));

    // No event announces this change, so the helper is initialised again. The stored choice is
    // still "dark", which shows that the configuration wins.
    CoreConstants.CONFIG.forceColorScheme = 'light';
    await CoreSettingsHelper.initialize();
    expect(isDark()).toBe(false);
  });

  it('synchronises a site once at a time, and again after a failure', async () => {
    // Receives the reject function of the latest run, so that the test decides when the run fails.
    // Until then it stays pending.
    let fail = (_: Error) => {};
    const run = vi
      .spyOn(CoreCronDelegate, 'runForSite')
      .mockImplementation(() => new Promise((_, reject) => (fail = reject)));
    const first = CoreSettingsHelper.synchronizeSite(false, 'one');
    // Compares the promises themselves: the second caller must get the same run, not an equal one.
    expect(CoreSettingsHelper.synchronizeSite(false, 'one')).toBe(first);
    expect(CoreSettingsHelper.getSiteSyncPromise('one')).toBe(first);

    fail(new Error('no answer'));
    await expect(first).rejects.toThrow('no answer');
    // The helper forgets the run in `finally`, before the promise it handed out rejects, so
    // nothing is left by now.
    expect(CoreSettingsHelper.getSiteSyncPromise('one')).toBeUndefined();
    void CoreSettingsHelper.synchronizeSite(false, 'one');
    // Three requests, two runs: the second request shared the first run, and the third came after
    // the failure.
    expect(run).toHaveBeenCalledTimes(2);
  });

  it('counts texts with the files, as those of each course are', async () => {
    const siteId = await accounts.signIn('https://school.example');
    const site = await CoreSites.getSite(siteId);
    // With the size of the files fixed, a difference between the two measurements can come from
    // the texts alone.
    vi.spyOn(CoreFilepool, 'getSiteSize').mockResolvedValue(100);
    const before = (await CoreSettingsHelper.getSiteSpaceUsage(siteId)).spaceUsage;
    accounts.sites.answers.core_course_get_contents = () => [];
    const owner = { component: 'mod_page', componentId: 7 };
    await site.read('core_course_get_contents', { courseid: 2 }, owner);

    const [{ size }] = await site.measureCachedAnswers([7]);
    // With a size of 0, the next expectation would hold even if texts weren't counted.
    expect(size).toBeGreaterThan(0);
    expect(await CoreSettingsHelper.getSiteSpaceUsage(siteId)).toMatchObject({
      spaceUsage: before + size,
    });
  });

  it('deletes what a site stores only when asked to, and says that it has', async () => {
    const siteId = await accounts.signIn('https://school.example');
    const removeFolder = vi.spyOn(CoreFile, 'removeFolder').mockResolvedValue();
    vi.spyOn(CoreFilepool, 'getSiteSize').mockResolvedValue(0);
    const cleared = vi.fn();
    CoreEvents.on(CoreEvents.COURSE_STATUS_CHANGED, cleared, siteId);

    const ask = vi.spyOn(CoreDomUtils, 'showDeleteConfirm');
    // Declining shows as a rejection. It holds for one call, so the second attempt below can be
    // accepted.
    ask.mockRejectedValueOnce(new CoreCanceledError());
    await expect(CoreSettingsHelper.deleteSiteStorage('School', siteId)).rejects.toThrow();
    expect(removeFolder).not.toHaveBeenCalled();

    ask.mockResolvedValueOnce();
    await CoreSettingsHelper.deleteSiteStorage('School', siteId);
    // Never the folder beside it, which holds the files of unsent work.
    expect(removeFolder.mock.calls).toEqual([[`sites/${siteId}/pool`]]);
    expect(cleared).toHaveBeenCalledWith(
      expect.objectContaining({ courseId: CoreCourseProvider.ALL_COURSES_CLEARED }),
    );
  });
});
