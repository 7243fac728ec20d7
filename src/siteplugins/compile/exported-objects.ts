import type { Type } from '@angular/core';

/** The components that stand in for plug-ins, by name. Scripts and markup may use them. */
export async function getSitePluginsExportedObjects(): Promise<Record<string, Type<unknown>>> {
  const [{ CoreSitePluginsModuleIndexComponent }] = await Promise.all([
    import('../activity/module-index'),
  ]);

  return { CoreSitePluginsModuleIndexComponent };
}
