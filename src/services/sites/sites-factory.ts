import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import {
  CoreAuthenticatedSite,
  type CoreSiteData,
  type CoreSiteTokens,
} from './authenticated-site';
import type { CoreSitePublicConfigRecord } from './public-config.contract';
import { CoreSite } from './site';
import { CoreUnauthenticatedSite } from './unauthenticated-site';

/** What is known of a site beside its address and token. */
export interface CoreSiteOtherData extends CoreSiteData, Omit<CoreSiteTokens, 'token'> {
  loggedOut?: boolean;
}

/** Makes site objects. For stored sites, ask `CoreSites`: it has one object for each. */
@Injectable({ providedIn: 'root' })
export class CoreSitesFactoryService {
  /** A site that nobody has signed in to. */
  makeUnauthenticatedSite(
    siteUrl: string,
    publicConfig?: CoreSitePublicConfigRecord,
  ): CoreUnauthenticatedSite {
    return new CoreUnauthenticatedSite(siteUrl, publicConfig);
  }

  /** A site that somebody has signed in to, not stored yet. */
  makeAuthenticatedSite(
    siteUrl: string,
    token: string,
    { privateToken, fileKey, ...data }: CoreSiteOtherData = {},
  ): CoreAuthenticatedSite {
    return new CoreAuthenticatedSite(siteUrl, { token, privateToken, fileKey }, data);
  }

  /** A stored site. */
  makeSite(
    id: string,
    siteUrl: string,
    token: string,
    { privateToken, fileKey, ...data }: CoreSiteOtherData = {},
  ): CoreSite {
    return new CoreSite(id, siteUrl, { token, privateToken, fileKey }, data);
  }
}

export const CoreSitesFactory = makeSingleton(CoreSitesFactoryService);
