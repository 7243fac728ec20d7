import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

import { CoreCoursesMyPage } from './my-courses-page';

@NgModule({ imports: [RouterModule.forChild([{ path: '', component: CoreCoursesMyPage }])] })
export class CoreCoursesMyLazyModule {}
