/*
 * Runs the start-up migrations against stored settings: a test notes an earlier state in
 * CoreConfig, calls initialize and reads what is left there. The version to reach is 45002.
 * Handlers stand for features, which can add an update step, a files folder or a veto on the
 * current site.
 */
import { CoreConfig } from '@/services/config/config';
import { CoreConstants, type CoreAppConfig } from '@/services/constants';
import { CoreApp } from '@/services/navigation/app';
import { CoreSites } from '@/services/sites/sites';
import { CoreUpdateManager, isUpdateOver } from './update-manager';

const ZOOM = CoreConstants.SETTINGS_ZOOM_LEVEL;

describe('CoreUpdateManager', () => {
  beforeEach(() => {
    CoreConstants.CONFIG = { versioncode: 45002 } as CoreAppConfig;
  });

  // The renaming belongs to version 41000, so it needs a start above 0 and below that: 40999 still
  // gets it, 41000 doesn't. From 50000 the app goes back to 45002, which is noted without
  // renaming.
  it.each([
    [0, 'normal'],
    [3900, 'medium'],
    [40999, 'medium'],
    [41000, 'normal'],
    [45002, 'normal'],
    [50000, 'normal'],
  ])('after version %s, text size "normal" becomes "%s"', async (from, expected) => {
    await CoreConfig.set('version_applied', from);
    await CoreConfig.set(ZOOM, 'normal');
    await CoreUpdateManager.initialize();

    expect(await CoreConfig.get(ZOOM)).toBe(expected);
    expect(await CoreConfig.get('version_applied')).toBe(45002);
  });

  it('runs what features add, and all of it again after a failure', async () => {
    await CoreConfig.set('version_applied', 3900);
    await CoreConfig.set('previous_app_folder', '/old');
    const update = vi.fn().mockRejectedValueOnce(new Error('Disk full'));
    CoreUpdateManager.registerHandler({ update, getFilesFolder: async () => '/new' });
    const logged = vi.spyOn(console, 'error').mockReturnValue();

    // The rejected step leaves the version and the folder as they were, though donePromise still
    // resolves. So the second run sees 3900 and "/old" again, and the third finds nothing to do.
    await CoreUpdateManager.initialize();
    await CoreUpdateManager.donePromise;
    expect(logged.mock.lastCall?.[0]).toContain('Error applying update from 3900 to 45002');
    expect(await CoreConfig.get('version_applied')).toBe(3900);

    await CoreUpdateManager.initialize();
    await CoreUpdateManager.initialize();
    expect(
      update.mock.calls.map(([changes]) => [isUpdateOver(changes, 3950), changes.hasMoved]),
    ).toEqual([
      [true, true],
      [true, true],
    ]);
  });

  it('leaves a site that is no longer allowed', async () => {
    const site = { getURL: () => 'https://old.example' };
    vi.spyOn(CoreSites, 'getSite').mockResolvedValue(site as never);
    await CoreConfig.set('current_site_id', 'a');
    CoreUpdateManager.registerHandler({
      isSiteAllowed: async (url) => url !== 'https://old.example',
    });
    await CoreUpdateManager.initialize();

    expect(await CoreConfig.get('current_site_id', '')).toBe('');
    // The redirect was written to storage and has to be taken from there before it can be read
    // from memory.
    await CoreApp.consumeStorageRedirect();
    expect(CoreApp.consumeMemoryRedirect()).toEqual({
      siteId: 'NoSite',
      redirectPath: '/login/sites',
      redirectOptions: { params: { openAddSite: true } },
    });
  });
});
