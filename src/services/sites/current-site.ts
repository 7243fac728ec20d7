import { CoreSilentError } from '@/services/errors/errors';
import type { CoreSite } from './site';

/** Pages that are still loading when somebody signs out fail with this, which is no news for anybody. */
export const noSiteError = () => new CoreSilentError('No site is in use');

/** What `CoreSites` tells about the site in use. */
export class CoreCurrentSite {
  protected currentSite?: CoreSite;

  /** The id of the current site; empty when there is none. */
  getCurrentSiteId(): string {
    return this.currentSite?.id ?? '';
  }

  getCurrentSite(): CoreSite | undefined {
    return this.currentSite;
  }

  /** The current site. Throws when there is none. */
  getRequiredCurrentSite(): CoreSite {
    if (!this.currentSite) {
      throw noSiteError();
    }

    return this.currentSite;
  }

  getCurrentSiteUserId(): number {
    return this.currentSite?.getUserId() ?? 0;
  }

  /** The course that stands for the current site's front page. */
  getCurrentSiteHomeId(): number {
    return this.currentSite?.getSiteHomeId() ?? 1;
  }

  isCurrentSite(siteId: string): boolean {
    return !!siteId && siteId === this.getCurrentSiteId();
  }

  /** Whether a site is in use. */
  isLoggedIn(): boolean {
    return !!this.currentSite;
  }
}
