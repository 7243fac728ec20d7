import type { Type } from '@angular/core';

import {
  CoreMainMenuDelegateService,
  CoreMainMenuHomeDelegateService,
} from '@/services/delegates/main-menu-delegate';
import { CoreMainMenuProvider } from './main-menu';

/** The services that scripts of site plug-ins may use, by their names. */
export async function getMainMenuServices(): Promise<Record<string, Type<unknown>>> {
  return { CoreMainMenuHomeDelegateService, CoreMainMenuDelegateService, CoreMainMenuProvider };
}
