import { Injector, NgModule } from '@angular/core';
import { ROUTES, type Routes } from '@angular/router';

import { canLeaveGuard } from '@/services/navigation/leave-questions';
import { collectCourseContentsRoutes } from '@/services/navigation/route-registries';
import { CoreCourseContentsPage } from './contents-page';

/** Features may add pages beside the contents, such as an item of a course's single activity. */
function buildRoutes(injector: Injector): Routes {
  const { children, siblings } = collectCourseContentsRoutes(injector);

  return [
    { path: '', component: CoreCourseContentsPage, canDeactivate: [canLeaveGuard], children },
    ...siblings,
  ];
}

@NgModule({
  providers: [{ provide: ROUTES, multi: true, useFactory: buildRoutes, deps: [Injector] }],
})
export class CoreCourseContentsLazyModule {}
