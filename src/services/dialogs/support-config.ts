import type { CoreSupportConfig } from '@/services/errors/errors';
import type { CoreSitePublicConfigRecord } from '@/services/sites/public-config.contract';
import type { CoreSite } from '@/services/sites/site';
import type { CoreUnauthenticatedSite } from '@/services/sites/unauthenticated-site';

type Contact = Pick<CoreSitePublicConfigRecord, 'supportemail' | 'supportpage'>;

abstract class CoreUserSupportConfig implements CoreSupportConfig {
  /** Whether the site says how its support can be reached. */
  canContactSupport(): boolean {
    const { supportemail, supportpage } = this.getContact();

    return !!(supportemail || supportpage);
  }

  /** The support's e-mail address and page, as far as the site has them. */
  abstract getContact(): Contact;
}

/** How to reach the support of a site before anybody has signed in. */
export class CorePublicSupportConfig extends CoreUserSupportConfig {
  constructor(
    private readonly site: CoreUnauthenticatedSite,
    private readonly publicConfig: CoreSitePublicConfigRecord,
  ) {
    super();
  }

  getSite(): CoreUnauthenticatedSite {
    return this.site;
  }

  getContact(): Contact {
    return this.publicConfig;
  }
}

/** How somebody who is signed in reaches the support of the site. */
export class CoreSiteSupportConfig extends CoreUserSupportConfig {
  constructor(private readonly site: CoreSite) {
    super();
  }

  getContact(): Contact {
    return this.site.getStoredConfig() ?? {};
  }
}
