import { NgModule } from '@angular/core';

/**
 * Services that a subclass replaces wherever they are asked for, one line each:
 * `{ provide: CoreSitesProvider, useExisting: ZelmarSitesProvider }`.
 */
@NgModule({
  providers: [],
})
export class ZelmarOverridesModule {}
