import { ModuleWithProviders, NgModule } from '@angular/core';
import { ROUTES, Routes } from '@angular/router';

/** The routes at the top level of the app. Each feature adds its own: `CoreAppRootRoutesModule.forChild([...])`. */
@NgModule()
export class CoreAppRootRoutesModule {
  static forChild(routes: Routes): ModuleWithProviders<CoreAppRootRoutesModule> {
    return {
      ngModule: CoreAppRootRoutesModule,
      providers: [{ provide: ROUTES, multi: true, useValue: routes }],
    };
  }
}
