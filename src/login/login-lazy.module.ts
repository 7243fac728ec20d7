import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: '', loadComponent: () => import('./start-page').then((m) => m.CoreLoginStartPage) },
    ]),
  ],
})
export class CoreLoginLazyModule {}
