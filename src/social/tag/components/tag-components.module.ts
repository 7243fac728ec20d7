import { NgModule } from '@angular/core';

import { CoreTagFeedComponent } from './tag-feed';
import { CoreTagListComponent } from './tag-list';

/** What shows tags and tagged items, for screens that import modules. */
@NgModule({
  imports: [CoreTagFeedComponent, CoreTagListComponent],
  exports: [CoreTagFeedComponent, CoreTagListComponent],
})
export class CoreTagComponentsModule {}
