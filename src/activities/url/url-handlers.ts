import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';
import {
  ADDON_MOD_URL_ADDON_NAME,
  ADDON_MOD_URL_MODNAME,
  ADDON_MOD_URL_PAGE_NAME,
  AddonModUrl,
} from './url-service';

/** Shows links in their course, and opens their page. They aren't downloaded: they lead to other places. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlModuleHandlerService extends CoreCourseModuleHandlerBase {
  name = ADDON_MOD_URL_ADDON_NAME;
  modName = ADDON_MOD_URL_MODNAME;
  override pageName = ADDON_MOD_URL_PAGE_NAME;
  override readonly provider = AddonModUrl;
  override supportedFeatures = RESOURCE_FEATURES;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./url-index')).AddonModUrlIndexComponent;
  }
}

export const AddonModUrlModuleHandler = makeSingleton(AddonModUrlModuleHandlerService);

/** Opens links to links, by the id of the module or of the link. */
export const AddonModUrlIndexLinkHandler = new CoreContentLinksModuleIndexHandler(
  ADDON_MOD_URL_ADDON_NAME,
  ADDON_MOD_URL_MODNAME,
  'u',
);
