import { type EnvironmentProviders, provideAppInitializer } from '@angular/core';

import { CoreNavigator, type CoreSiteNavigationOptions } from '@/services/navigation/navigator';
import { CoreSites } from '@/services/sites/sites';
import {
  type CoreContentLinksActionData,
  CoreContentLinksHandlerBase,
  idFrom,
} from './links/link-handler';
import { CoreContentLinksDelegate } from './links/links-delegate';
import { type CoreSiteNeeds, meetsNeeds } from './site-needs';

/** A link to a page of a site, as somebody follows it. */
export class CoreFollowedLink {
  constructor(
    readonly url: string,
    /** Those of the address, with its fragment as `urlHash`. Anybody may have written it. */
    readonly params: Record<string, string>,
    /** The account that opens it. */
    readonly siteId: string,
    /** The course where the link stands, if it is known. */
    readonly courseId?: number,
    /** What whoever opens the link knows beside it, such as a notification. */
    readonly data?: unknown,
  ) {}

  /** An id in the address; nothing when it isn't one. */
  readonly id = (name: string): number | undefined => idFrom(this.params, name);

  /** Opens a page of the app, with the link's account: `open: ({ id, show }) => show('blog', { userId: id('userid') })`. */
  readonly show = (
    path: string,
    params?: Record<string, unknown>,
    options?: CoreSiteNavigationOptions,
  ): Promise<boolean> =>
    CoreNavigator.navigateToSitePath(path, { ...options, params, siteId: this.siteId });
}

export interface CoreLink extends Pick<CoreSiteNeeds, 'needs'> {
  /** As in "AddonBlogLinkHandler". */
  name: string;
  /** The addresses that it takes. */
  pattern: RegExp;
  /** Sites that switch this feature off don't offer the link: "CoreMainMenuDelegate_AddonBlog". */
  feature?: string;
  /** Whether all accounts on the site can follow the link, also when it names the user of one. */
  checkAllUsers?: boolean;
  /** Whether the account can follow this one. */
  isEnabled?(link: CoreFollowedLink): boolean | Promise<boolean>;
  open(link: CoreFollowedLink): unknown;
}

/**
 * Opens links to pages of the site inside the app.
 *
 *     provideLink({
 *       name: 'AddonBlogLinkHandler',
 *       pattern: /\/blog\/index\.php/,
 *       feature: 'CoreMainMenuDelegate_AddonBlog',
 *       open: ({ id, show }) => show('blog', { userId: id('userid') }),
 *     })
 *
 * Where more is to do than to open a page, load it: `open: async (link) => (await import('./open-entry')).openEntry(link)`.
 */
export function provideLink(link: CoreLink): EnvironmentProviders {
  return provideAppInitializer(() =>
    CoreContentLinksDelegate.registerHandler(new CoreLinkHandler(link)),
  );
}

class CoreLinkHandler extends CoreContentLinksHandlerBase {
  readonly name: string;
  readonly pattern: RegExp;

  constructor(private readonly link: CoreLink) {
    super();
    ({ name: this.name, pattern: this.pattern } = link);
    this.featureName = link.feature ?? '';
    this.checkAllUsers = !!link.checkAllUsers;
  }

  override async isEnabled(
    siteId: string,
    url: string,
    params: Record<string, string>,
    courseId?: number,
  ): Promise<boolean> {
    const { needs, isEnabled } = this.link;

    return (
      (await meetsNeeds({ needs }, await CoreSites.getSite(siteId))) &&
      (isEnabled?.(new CoreFollowedLink(url, params, siteId, courseId)) ?? true)
    );
  }

  getActions(
    _siteIds: string[],
    url: string,
    params: Record<string, string>,
    courseId?: number,
    data?: unknown,
  ): CoreContentLinksActionData[] {
    return [
      {
        action: async (siteId = CoreSites.getCurrentSiteId()) =>
          this.link.open(new CoreFollowedLink(url, params, siteId, courseId, data)),
      },
    ];
  }
}
