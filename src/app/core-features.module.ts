import { NgModule } from '@angular/core';

import { AddonModPageModule } from '@/activities/page/page.module';
import { AddonBlockMyOverviewModule } from '@/blocks/myoverview/myoverview.module';
import { AddonBlockServerRenderedModule } from '@/blocks/server-rendered/server-rendered.module';
import { CoreCourseModule } from '@/course/course.module';
import { CoreCoursesModule } from '@/course/courses/courses.module';
import { GalleryModule } from '@/gallery/gallery.module';
import { CoreLoginModule } from '@/login/login.module';
import { CoreCoursesDashboardModule } from '@/mainmenu/dashboard/dashboard.module';
import { CoreMainMenuHomeModule } from '@/mainmenu/home/home.module';
import { CoreMainMenuModule } from '@/mainmenu/mainmenu.module';
import { CoreSiteHomeModule } from '@/mainmenu/site-home/site-home.module';
import { CoreSettingsModule } from '@/settings/settings.module';
import { CoreContentLinksModule } from '@/ui/choose-site/content-links.module';
import { CoreViewerModule } from '@/ui/viewer/viewer.module';
import { CoreUserModule } from '@/users/users.module';

/** Every feature of the core, one line each. */
@NgModule({
  imports: [
    AddonBlockMyOverviewModule,
    AddonBlockServerRenderedModule,
    AddonModPageModule,
    CoreContentLinksModule,
    CoreCourseModule,
    CoreCoursesDashboardModule,
    CoreCoursesModule,
    CoreLoginModule,
    CoreMainMenuHomeModule,
    CoreMainMenuModule,
    CoreSettingsModule,
    CoreSiteHomeModule,
    CoreUserModule,
    CoreViewerModule,
    GalleryModule,
  ],
})
export class CoreFeaturesModule {}
