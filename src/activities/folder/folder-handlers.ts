import { Injectable, type Type } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseModuleHandlerBase } from '@/services/delegates/courses/course-module-handler-base';
import { RESOURCE_FEATURES } from '@/services/delegates/courses/resource-features';
import { CoreCourseResourcePrefetchHandlerBase } from '@/services/delegates/courses/resource-prefetch-handler-base';

/** The owner of the files of folders. */
export const ADDON_MOD_FOLDER_COMPONENT = 'mod_folder';

/** Shows folders in their course, and opens them. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderModuleHandlerService extends CoreCourseModuleHandlerBase {
  readonly provider = { modName: 'folder' };
  override supportedFeatures = RESOURCE_FEATURES;

  async getMainComponent(): Promise<Type<unknown>> {
    return (await import('./folder-index')).AddonModFolderIndexComponent;
  }
}

export const AddonModFolderModuleHandler = makeSingleton(AddonModFolderModuleHandlerService);

/** Keeps all files of a folder on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  name = 'AddonModFolder';
  modName = 'folder';
  component = ADDON_MOD_FOLDER_COMPONENT;
}

export const AddonModFolderPrefetchHandler = makeSingleton(AddonModFolderPrefetchHandlerService);
