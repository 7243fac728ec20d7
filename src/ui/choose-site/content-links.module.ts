import { NgModule, provideAppInitializer, type Type } from '@angular/core';

import { CoreContentLinksHelper } from '@/services/delegates/links/links-helper';

/** The services that scripts of site plug-ins may use, by their names. */
export async function getContentLinksServices(): Promise<Record<string, Type<unknown>>> {
  const [{ CoreContentLinksDelegateService }, { CoreContentLinksHelperProvider }] =
    await Promise.all([
      import('@/services/delegates/links/links-delegate'),
      import('@/services/delegates/links/links-helper'),
    ]);

  return { CoreContentLinksDelegateService, CoreContentLinksHelperProvider };
}

/** The bases on which scripts of site plug-ins make link handlers, by their names. */
export async function getContentLinksExportedObjects(): Promise<Record<string, unknown>> {
  const [
    { CoreContentLinksHandlerBase },
    { CoreContentLinksModuleGradeHandler },
    { CoreContentLinksModuleIndexHandler },
  ] = await Promise.all([
    import('@/services/delegates/links/link-handler'),
    import('@/services/delegates/links/module-grade-handler'),
    import('@/services/delegates/links/module-index-handler'),
  ]);

  return {
    CoreContentLinksHandlerBase,
    CoreContentLinksModuleGradeHandler,
    CoreContentLinksModuleIndexHandler,
  };
}

/** Links that several accounts on the device can open ask for one of them. */
@NgModule({
  providers: [
    provideAppInitializer(() =>
      CoreContentLinksHelper.registerSiteChooser(async () => {
        const { CoreContentLinksChooseSiteModalComponent } = await import('./choose-site-modal');
        return CoreContentLinksChooseSiteModalComponent;
      }),
    ),
  ],
})
export class CoreContentLinksModule {}
