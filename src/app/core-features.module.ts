import { NgModule } from '@angular/core';

import { GalleryModule } from '@/gallery/gallery.module';
import { CoreLoginModule } from '@/login/login.module';
import { CoreMainMenuModule } from '@/mainmenu/mainmenu.module';
import { CoreSettingsModule } from '@/settings/settings.module';
import { CoreViewerModule } from '@/ui/viewer/viewer.module';
import { CoreUserModule } from '@/users/users.module';

/** Every feature of the core, one line each. */
@NgModule({
  imports: [
    CoreLoginModule,
    CoreMainMenuModule,
    CoreSettingsModule,
    CoreUserModule,
    CoreViewerModule,
    GalleryModule,
  ],
})
export class CoreFeaturesModule {}
