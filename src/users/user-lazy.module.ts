import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';

@NgModule({
  imports: [
    RouterModule.forChild([
      { path: '', pathMatch: 'full', redirectTo: 'about' },
      {
        path: 'about',
        loadComponent: () => import('./about/about-page').then((m) => m.CoreUserAboutPage),
      },
    ]),
  ],
})
export class CoreUserLazyModule {}
