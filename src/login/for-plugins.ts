import type { Type } from '@angular/core';

import { CoreLoginHelperProvider } from './login-helper';

/** The services that scripts of site plug-ins may use, by their names. */
export async function getLoginServices(): Promise<Record<string, Type<unknown>>> {
  return { CoreLoginHelperProvider };
}
