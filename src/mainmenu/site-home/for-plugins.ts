import type { Type } from '@angular/core';

import { CoreSiteHomeProvider } from '@/services/course/site-home';

/** The services that scripts of site plug-ins may use, by their names. */
export async function getSiteHomeServices(): Promise<Record<string, Type<unknown>>> {
  return { CoreSiteHomeProvider };
}
