import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreConstants } from '@/services/constants';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import { CoreMimetypeUtils } from '@/services/files/mimetype-utils';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { AddonModUrlRecord } from './url.contract';

export const ADDON_MOD_URL_COMPONENT = 'qzaModUrl';

/** Links: activities that lead to an address. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlProvider extends CoreActivityProviderBase {
  readonly modName = 'url';

  override get component(): string {
    return ADDON_MOD_URL_COMPONENT;
  }

  getUrl(
    _courseId: number,
    cmid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModUrlRecord> {
    return this.readActivity(cmid, 'mod_url_get_url', { cmid }, options);
  }

  /** How to show a link. Where the site leaves that open, pictures, sounds and videos show on the page. */
  getFinalDisplayType({ display, externalurl }: AddonModUrlRecord): number {
    const isMedia = CoreMimetypeUtils.canBeEmbedded(
      CoreMimetypeUtils.guessExtensionFromUrl(externalurl),
    );

    return display === CoreConstants.RESOURCELIB_DISPLAY_AUTO && isMedia
      ? CoreConstants.RESOURCELIB_DISPLAY_EMBED
      : display;
  }

  /** Tells the site that the person has looked at the link, which may complete it. */
  async logView(urlid: number, courseId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log('mod_url_view_url', { urlid }, { courseId, siteId });
  }
}

export const AddonModUrl = makeSingleton(AddonModUrlProvider);
