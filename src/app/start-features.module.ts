import { NgModule } from '@angular/core';

import { GalleryModule } from '@/gallery/gallery.module';
import { CoreLoginModule } from '@/login/login.module';
import { CoreMainMenuModule } from '@/mainmenu/mainmenu.module';
import { CoreSettingsModule } from '@/settings/settings.module';
import { CoreViewerModule } from '@/ui/viewer/viewer.module';
import { CoreUserModule } from '@/users/users.module';

/** The few features that must be there before anybody has an account. They are part of the first screen. */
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
export class CoreStartFeaturesModule {}
