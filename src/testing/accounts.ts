import { TestBed } from '@angular/core/testing';

import { type CoreAppConfig, CoreConstants } from '@/services/constants';
import { CoreContentLinksHelperProvider } from '@/services/delegates/links/links-helper';
import { CoreNavigatorService } from '@/services/navigation/navigator';
import { CoreAccountPagesProvider, CoreLinkFollowerProvider } from '@/services/sites/screens';
import type { CoreSiteInfoRecord } from '@/services/sites/site.contract';
import { CoreSites } from '@/services/sites/sites';
import { siteInfo, TestSites } from './site';

/** Accounts on sites that answer, for unit tests of what reacts to them. Nothing is shown. */
export class TestAccounts {
  readonly sites = new TestSites();
  readonly navigator = {
    leaveAccount: vi.fn(async () => {}),
    mayLeavePages: vi.fn(async () => true),
    closePages: vi.fn(async () => {}),
    navigateToSitePath: vi.fn(async () => true),
    navigateToSiteHome: vi.fn(async () => true),
  } satisfies Partial<CoreNavigatorService>;

  constructor() {
    CoreConstants.CONFIG = {
      versioncode: 45002,
      versionname: '4.5.0',
      customurlscheme: 'test',
      sites: [],
      cache_update_frequency_usually: 420_000,
      cache_update_frequency_often: 1_200_000,
      cache_update_frequency_sometimes: 3_600_000,
      cache_update_frequency_rarely: 43_200_000,
      wsrequestqueuelimit: 10,
      wsrequestqueuedelay: 0,
    } as Partial<CoreAppConfig> as CoreAppConfig;
    TestBed.overrideProvider(CoreNavigatorService, { useValue: this.navigator });
    TestBed.configureTestingModule({
      providers: [
        { provide: CoreAccountPagesProvider, useExisting: CoreNavigatorService },
        { provide: CoreLinkFollowerProvider, useExisting: CoreContentLinksHelperProvider },
      ],
    });
  }

  /** Signs somebody in, and answers the id of the account. Features are separated by commas. */
  signIn(
    url: string,
    {
      disabledFeatures = '',
      ...info
    }: { disabledFeatures?: string } & Partial<CoreSiteInfoRecord> = {},
  ): Promise<string> {
    this.sites.answers.core_site_get_info = () => siteInfo(url, info);
    this.sites.answers.core_site_get_config = () => ({
      tool_mobile_disabledfeatures: disabledFeatures,
    });

    return CoreSites.newSite(url, 'token');
  }
}
