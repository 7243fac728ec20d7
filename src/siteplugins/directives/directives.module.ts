import { NgModule } from '@angular/core';

import { CoreSitePluginsCallWSDirective } from './call-ws';
import { CoreSitePluginsCallWSNewContentDirective } from './call-ws-new-content';
import { CoreSitePluginsCallWSOnLoadDirective } from './call-ws-on-load';
import { CoreSitePluginsNewContentDirective } from './new-content';

export const SITE_PLUGINS_DIRECTIVES = [
  CoreSitePluginsCallWSDirective,
  CoreSitePluginsCallWSNewContentDirective,
  CoreSitePluginsCallWSOnLoadDirective,
  CoreSitePluginsNewContentDirective,
] as const;

/** With which markup of plug-ins calls the site and opens further content. */
@NgModule({ imports: [...SITE_PLUGINS_DIRECTIVES], exports: [...SITE_PLUGINS_DIRECTIVES] })
export class CoreSitePluginsDirectivesModule {}
