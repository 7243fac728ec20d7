import type { Type } from '@angular/core';

import { AddonPrivateFilesProvider } from './private-files';
import { AddonPrivateFilesHelperProvider } from './private-files-helper';

/** The services that scripts of site plug-ins may use, by their names. */
export async function getPrivateFilesServices(): Promise<Record<string, Type<unknown>>> {
  return { AddonPrivateFilesProvider, AddonPrivateFilesHelperProvider };
}
