import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import type { CorePluginFileHandler } from '@/services/delegates/plugin-file-delegate';
import { ADDON_MOD_PAGE_COMPONENT, AddonModPage } from './page-service';

/** Shows pages in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModPageModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = AddonModPage;
  override supportedFeatures = RESOURCE_FEATURES;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./page-index')).AddonModPageIndexComponent;
  }
}

export const AddonModPageModuleHandler = makeSingleton(AddonModPageModuleHandlerService);

/** Has all revisions of a page's file count as one. */
@Injectable({ providedIn: 'root' })
export class AddonModPagePluginFileHandlerService implements CorePluginFileHandler {
  readonly name = 'AddonModPagePluginFileHandler';
  readonly component = ADDON_MOD_PAGE_COMPONENT;

  async isEnabled(): Promise<boolean> {
    return true;
  }

  getComponentRevisionRegExp([, , area]: string[]): RegExp | undefined {
    return area === 'content' ? /\/mod_page\/content\/([0-9]+)\// : undefined;
  }

  getComponentRevisionReplace(): string {
    return '/mod_page/content/0/';
  }
}

export const AddonModPagePluginFileHandler = makeSingleton(AddonModPagePluginFileHandlerService);
