import { NgModule } from '@angular/core';

import { CoreCourseProvider } from '@/services/course/course';
import { ZelmarCourseProvider } from '@/services/course/zelmar-course';

/** What the maker of the app adds for people who have an account. It loads with the core's features for them. */
@NgModule({
  providers: [{ provide: CoreCourseProvider, useExisting: ZelmarCourseProvider }],
})
export class ZelmarAccountModule {}
