import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreActivityProviderBase } from '@/services/course/activity-provider';
import { CoreCourseLogHelper } from '@/services/course/log-helper';
import type { CoreSitesCommonWSOptions } from '@/services/sites/read-options';
import type { AddonModResourceRecord } from './resource.contract';

/** The owner of the files and stored answers of resources. */
export const ADDON_MOD_RESOURCE_COMPONENT = 'qzaModResource';

/** Resources: activities that are a file, maybe with others that belong to it. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceProvider extends CoreActivityProviderBase {
  readonly modName = 'resource';

  override get component(): string {
    return ADDON_MOD_RESOURCE_COMPONENT;
  }

  getResourceData(
    _courseId: number,
    cmid: number,
    options?: CoreSitesCommonWSOptions,
  ): Promise<AddonModResourceRecord> {
    return this.readActivity(cmid, 'mod_resource_get_resource', { cmid }, options);
  }

  /** Tells the site that the person has looked at the file, which may complete it. */
  async logView(resourceid: number, courseId: number, siteId?: string): Promise<void> {
    await CoreCourseLogHelper.log(
      'mod_resource_view_resource',
      { resourceid },
      { courseId, siteId },
    );
  }
}

export const AddonModResource = makeSingleton(AddonModResourceProvider);
