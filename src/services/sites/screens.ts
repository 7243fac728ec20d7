import { makeSingleton } from '@/platform/singleton';

/** What changing accounts asks of the pages shown. `CoreNavigator` does it. */
export abstract class CoreAccountPagesProvider {
  /** Asks the pages shown whether they may be left, for good. Answers false when one of them refuses. */
  abstract mayLeavePages(): Promise<boolean>;
  /** Takes away all pages of the account that is left, without asking them. */
  abstract closePages(): Promise<void>;
  /** The same, and opens the login screens. */
  abstract leaveAccount(): Promise<void>;
  abstract navigateToSiteHome(): Promise<boolean>;
}

/** Follows links inside the app. `CoreContentLinksHelper` does it. */
export abstract class CoreLinkFollowerProvider {
  /** Answers false when the link leads out of the app. */
  abstract handleLink(
    url: string,
    username?: string,
    checkRoot?: boolean,
    openBrowserRoot?: boolean,
    preferredSiteId?: string,
  ): Promise<boolean>;
}

// Those who do it use `CoreSites`, which therefore knows only these: `provideCoreNavigation` tells who they are.
export const CoreAccountPages = makeSingleton(CoreAccountPagesProvider);
export const CoreLinkFollower = makeSingleton(CoreLinkFollowerProvider);
