import { Directive, type OnInit } from '@angular/core';

import { CoreUtils } from '@/services/util/utils';
import type { CoreSitePluginsPreSets } from '../siteplugins';
import { CoreSitePluginsCallWSBaseDirective } from './call-ws-base';

/** Calls a function of the site when its element is made. Only its outputs tell what became of that. */
@Directive({ selector: '[core-site-plugins-call-ws-on-load]' })
export class CoreSitePluginsCallWSOnLoadDirective
  extends CoreSitePluginsCallWSBaseDirective
  implements OnInit
{
  ngOnInit(): void {
    void CoreUtils.ignoreErrors(this.callWS());
  }

  /** A read, unless the markup says otherwise. */
  protected override getPreSets(): CoreSitePluginsPreSets {
    return { getFromCache: true, ...super.getPreSets() };
  }
}
