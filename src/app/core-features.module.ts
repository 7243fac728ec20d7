import { NgModule } from '@angular/core';

import { GalleryModule } from '@/gallery/gallery.module';
import { CoreLoginModule } from '@/login/login.module';

/** Every feature of the core, one line each. */
@NgModule({
  imports: [CoreLoginModule, GalleryModule],
})
export class CoreFeaturesModule {}
