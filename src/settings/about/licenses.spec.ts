import { type CoreAppConfig, type CoreBuildInfo, CoreConstants } from '@/services/constants';
import { filterLicenses, readLicenses } from './licenses';

describe('the licences of the packages', () => {
  beforeEach(() => {
    CoreConstants.BUILD = { isDevelopment: false } as CoreBuildInfo;
    CoreConstants.CONFIG = { versionname: '4.5.0' } as CoreAppConfig;
  });
  afterEach(() => {
    vi.unstubAllGlobals();
  });

  it('reads the list of this version, and finds packages by any part of them', async () => {
    const packages = {
      '@tools/core@2.1.0': {
        licenses: ['MIT', 'Apache-2.0'],
        repository: 'git://github.com/tools/core',
        licenseFile: 'LICENSE',
      },
      nameless: { licenses: 'ISC', repository: 'https://code.example/a', licenseFile: 'COPYING' },
    };
    const load = vi.fn(async () => Response.json(packages));
    vi.stubGlobal('fetch', load);

    const entries = await readLicenses();
    expect(load).toHaveBeenCalledWith(expect.stringMatching(/\/v4\.5\.0\/licenses\.json$/));
    expect(entries).toMatchObject([
      {
        name: '@tools/core',
        version: '2.1.0',
        licenses: 'MIT, Apache-2.0',
        repository: 'https://github.com/tools/core',
        licenseUrl: 'https://github.com/tools/core/blob/2.1.0/LICENSE',
      },
      { name: '', version: 'nameless', licenseUrl: undefined },
    ]);
    expect(filterLicenses(entries, ' apache ')).toEqual([entries[0]]);
    expect(filterLicenses(entries, '  ')).toEqual(entries);
  });
});
