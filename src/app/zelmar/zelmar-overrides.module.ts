import { NgModule } from '@angular/core';

import { CoreLoginHelperProvider } from '@/login/login-helper';
import { ZelmarSitesProvider } from '@/login/site-finder';
import { ZelmarLoginHelperProvider } from '@/login/zelmar-login-helper';
import { CoreCourseProvider } from '@/services/course/course';
import { ZelmarCourseProvider } from '@/services/course/zelmar-course';
import { CoreSitesProvider } from '@/services/sites/sites';

/** Services that a subclass replaces wherever they are asked for, one line each. */
@NgModule({
  providers: [
    { provide: CoreCourseProvider, useExisting: ZelmarCourseProvider },
    { provide: CoreLoginHelperProvider, useExisting: ZelmarLoginHelperProvider },
    { provide: CoreSitesProvider, useExisting: ZelmarSitesProvider },
  ],
})
export class ZelmarOverridesModule {}
