import { NgModule } from '@angular/core';

import { CoreLoginHelperProvider } from '@/login/login-helper';
import { ZelmarSitesProvider } from '@/login/site-finder';
import { ZelmarLoginHelperProvider } from '@/login/zelmar-login-helper';
import { CoreSitesProvider } from '@/services/sites/sites';

/**
 * Services that a subclass replaces wherever they are asked for, one line each. Those that only people with an account
 * use stand in `ZelmarAccountModule`.
 */
@NgModule({
  providers: [
    { provide: CoreLoginHelperProvider, useExisting: ZelmarLoginHelperProvider },
    { provide: CoreSitesProvider, useExisting: ZelmarSitesProvider },
  ],
})
export class ZelmarOverridesModule {}
