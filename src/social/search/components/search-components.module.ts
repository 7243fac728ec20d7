import { NgModule } from '@angular/core';

import { CoreSearchGlobalSearchResultComponent } from './search-result';

/** What shows the results of searches, for screens that import modules. */
@NgModule({
  imports: [CoreSearchGlobalSearchResultComponent],
  exports: [CoreSearchGlobalSearchResultComponent],
})
export class CoreSearchComponentsModule {}
