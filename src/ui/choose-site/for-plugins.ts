import type { Type } from '@angular/core';

import { CoreContentLinksHandlerBase } from '@/services/delegates/links/link-handler';
import { CoreContentLinksDelegateService } from '@/services/delegates/links/links-delegate';
import { CoreContentLinksHelperProvider } from '@/services/delegates/links/links-helper';
import { CoreContentLinksModuleGradeHandler } from '@/services/delegates/links/module-grade-handler';
import { CoreContentLinksModuleIndexHandler } from '@/services/delegates/links/module-index-handler';

/** The services that scripts of site plug-ins may use, by their names. */
export async function getContentLinksServices(): Promise<Record<string, Type<unknown>>> {
  return { CoreContentLinksDelegateService, CoreContentLinksHelperProvider };
}

/** The bases on which scripts of site plug-ins make link handlers, by their names. */
export async function getContentLinksExportedObjects(): Promise<Record<string, unknown>> {
  return {
    CoreContentLinksHandlerBase,
    CoreContentLinksModuleGradeHandler,
    CoreContentLinksModuleIndexHandler,
  };
}
