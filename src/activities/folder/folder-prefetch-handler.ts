import { Injectable } from '@angular/core';

import { makeSingleton } from '@/platform/singleton';
import { CoreCourseResourcePrefetchHandlerBase } from '@/services/delegates/courses/resource-prefetch-handler-base';

/** The owner of the files of folders. */
export const ADDON_MOD_FOLDER_COMPONENT = 'mod_folder';

/** Keeps all files of a folder on the device. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderPrefetchHandlerService extends CoreCourseResourcePrefetchHandlerBase {
  name = 'AddonModFolder';
  modName = 'folder';
  component = ADDON_MOD_FOLDER_COMPONENT;
}

export const AddonModFolderPrefetchHandler = makeSingleton(AddonModFolderPrefetchHandlerService);
